import type { ReactNode } from 'react';

import type { ResContactsRow } from '../../database/types/residentTypes';
import { ContactRows } from './ContactRows';
import { servicesContactLine } from './residentSummary';

export function ContactServices({ contact }: { contact: readonly ResContactsRow[] }): ReactNode {
  return <ContactRows contact={contact} lineOf={servicesContactLine} />;
}
