import { box, cut, drawing, frame, line, poly, ring } from '../../shell/icons/shapes';
import { AppIcons } from './appIcons';
import {
  arc,
  calendarBehindBadge,
  checkBadge,
  clipboard,
  clockHands,
  documentBehindBadge,
  exclamationBadge,
  plusSign,
} from './signs';

/** The side column replaces the first match of this code to turn a selected icon white. Use it only once per icon. */
const BLACK = '#000';

/** Icons of the medication pass as SVG markup. */
export const MedPassIcons = {
  residentInfo: AppIcons.ResidentIcon,
  scheduled: drawing([180.344, 178.594], BLACK, calendarBehindBadge, checkBadge),
  prn: drawing(
    [178, 194.156],
    BLACK,
    box(2.6, 1.6, 10, 3.4),
    frame(1.8, 6, 11.6, 16.4),
    plusSign(7.6, 14.2, 3.2, 1.9),
    cut(
      'M15.6 13.4C15.6 11.4 16.8 10.2 18.8 10.2C20.8 10.2 22 11.4 22 13.4L22 19.2C22 21.2 20.8 22.4 18.8 22.4C16.8 22.4 15.6 21.2 15.6 19.2Z',
      'M17.2 16.6L20.4 16.6L20.4 19.2C20.4 20.2 19.8 20.8 18.8 20.8C17.8 20.8 17.2 20.2 17.2 19.2Z',
    ),
  ),
  recentPrn: drawing(188, BLACK, ring(12, 12, 11), clockHands(12, 12, 6)),
  missed: drawing([193.25, 185.781], BLACK, calendarBehindBadge, exclamationBadge),
  givenNotGiven: drawing(
    [194.031, 194],
    BLACK,
    clipboard,
    line(7, 9.6, 17, 9.6),
    line(7, 13.2, 11, 13.2),
    line(9.4, 17.4, 11.8, 19.8, 17, 14),
  ),
  futureDue: drawing(
    [177, 180],
    BLACK,
    ring(12, 14.6, 7.4),
    clockHands(12, 14.6, 4),
    arc(12, 14.6, 11, 205, 318),
    poly(17.4, 9.6, 23.2, 9.9, 22.2, 4.2),
  ),
  onHold: drawing([183, 180], '#090909', documentBehindBadge, exclamationBadge),
  recentDC: drawing(
    [167.563, 195.469],
    BLACK,
    line(10, 21.5, 3, 21.5, 3, 2.5, 19, 2.5, 19, 10),
    plusSign(8, 8.4, 3, 1.8),
    line(13, 8.4, 15.6, 8.4),
    line(6.5, 15, 9.4, 15),
    exclamationBadge,
  ),
  allergies: drawing(
    [143, 180],
    BLACK,
    clipboard,
    plusSign(12, 10.4, 3, 1.9),
    line(7.4, 16, 16.6, 16),
    line(7.4, 19.4, 16.6, 19.4),
  ),
  recordItemMaximize: drawing(
    200,
    BLACK,
    line(11, 4, 3, 4, 3, 21, 20, 21, 20, 13),
    line(10, 14, 21, 3),
    line(14.6, 3, 21, 3, 21, 9.4),
  ),
  recordItemMinimize: drawing(
    200,
    BLACK,
    line(11, 4, 3, 4, 3, 21, 20, 21, 20, 13),
    line(21, 3, 10, 14),
    line(16.4, 14, 10, 14, 10, 7.6),
  ),
} as const;
