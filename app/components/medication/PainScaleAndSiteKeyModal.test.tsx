import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { PainOrSite } from './painOrSite';
import { PainScaleAndSiteKeyModal } from './PainScaleAndSiteKeyModal';

afterEach(cleanup);

const TO_FIVE = /0No Pain1Mild2Moderate3Severe4Very Severe5Worst Possible/;
const TO_TEN = /0No Pain1-2Mild3-4Moderate5-6Severe7-8Very Severe9-10Worst Possible/;
const SITES = /01Abdomen Left Above Navel.*05Arm Left Upper.*17Nostril Left.*23Other/;

it.each<[string, PainOrSite[], number | string | undefined, RegExp[]]>([
  ['Pain Scale', ['Record_Pain_Scale'], '10', [TO_TEN]],
  ['Pain Scale', ['Record_Pain_Scale'], 5, [TO_FIVE]],
  ['Site Key', ['Record_Site'], 10, [SITES]],
  ['Pain Scale & Site Key', ['Record_Site', 'Record_Pain_Scale'], undefined, [TO_FIVE, SITES]],
])('%s shows the legends for %j with a pain scale of %s', (title, display, painScale, expected) => {
  render(<PainScaleAndSiteKeyModal visible display={display} painScale={painScale} onClose={vi.fn()} />);
  expect(screen.getByText(title)).toBeTruthy();
  const text = document.body.textContent;
  expect([TO_FIVE, TO_TEN, SITES].filter((part) => part.test(text))).toEqual(expected);
});
