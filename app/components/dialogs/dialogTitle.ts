import { createContext } from 'react';

/** The id by which a dialog is named after its title, for the part that draws the title. */
export const DialogTitleContext = createContext<string | undefined>(undefined);
