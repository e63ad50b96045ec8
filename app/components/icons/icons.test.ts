import { expect, it } from 'vitest';

import { AppIcons } from './appIcons';
import { MedPassIcons } from './medPassIcons';

it.each([
  ['services tile', AppIcons.servicesModuleSelectionData, '0078DB'],
  ['scheduled', MedPassIcons.scheduled, '#000'],
  ['prn', MedPassIcons.prn, '#000'],
  ['recent PRNs', MedPassIcons.recentPrn, '#000'],
  ['missed', MedPassIcons.missed, '#000'],
])('%s contains a single color code, so it can be recolored', (_icon, markup, color) => {
  expect(markup.split(color)).toHaveLength(2);
  expect(markup.match(/fill="/g)).toHaveLength(1);
});
