import { createContext } from 'react';

/** ID for the element that contains the dialog's title. Screen readers announce that title when the dialog opens. */
export const DialogTitleContext = createContext<string | undefined>(undefined);
