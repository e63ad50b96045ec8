import { createContext } from 'react';

/** The id for the element with a dialog's title. Screen readers take the dialog's name from it. */
export const DialogTitleContext = createContext<string | undefined>(undefined);
