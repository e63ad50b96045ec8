import type { ReactNode } from 'react';

import type { ResContactsRow } from '../../database/types/residentTypes';
import { ContactRows } from './ContactRows';
import { medPassContactLine } from './residentSummary';

export function Contact({ contact }: { contact: readonly ResContactsRow[] }): ReactNode {
  return <ContactRows heading="Contact(s):" contact={contact} lineOf={medPassContactLine} />;
}
