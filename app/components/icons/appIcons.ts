import * as categoryIcons from '../../shell/icons/categoryIcons';
import { box, coloredDrawing, cut, disc, drawing, line, poly, ring, thickLine } from '../../shell/icons/shapes';
import { closeIcon } from './controlIcons';
import { arc, calendar, clipboard, crossBadge, documentBehindBadge, groove, plusSign } from './signs';

const BLACK = '#000';
const BLUE = '#0077d6';
const WHITE = '#fff';
const { HEART, HEEDWELL_MARK, ...categories } = categoryIcons;

const medPass = (color: string): string =>
  drawing(
    [92, 85],
    color,
    cut(HEART, groove(1.7, [5, 11.6], [8.6, 11.6], [10.4, 8.4], [13, 15.6], [14.8, 11.6], [19, 11.6])),
  );

const prePour = (color: string): string =>
  drawing(
    [86, 85],
    color,
    poly(1.5, 7.5, 7.5, 1.5, 13.4, 7.4, 13.4, 9.6, 15.6, 11.8, 11.8, 15.6, 9.6, 13.4, 7.4, 13.4),
    disc(16.4, 16, 1.2),
    'M9.6 19L19.4 19C19.4 21.8 17.4 23.2 14.5 23.2C11.6 23.2 9.6 21.8 9.6 19Z',
    line(19, 19.9, 22.6, 16.4),
  );

/** The app's icons as SVG markup. */
export const AppIcons = {
  ...categories,

  avatarDetailIconXMLData: drawing(
    200,
    '#b2b2b3',
    disc(12, 7.6, 5),
    'M2 23C2 17.4 6 14.4 12 14.4C18 14.4 22 17.4 22 23Z',
  ),
  avatarFemaleIconXMLData: drawing(
    200,
    '#b2b2b2',
    'M12 2.2C7.6 2.2 6.2 5.6 6.2 9C6.2 12.2 5.6 14.2 4 15.6L20 15.6C18.4 14.2 17.8 12.2 17.8 9C17.8 5.6 16.4 2.2 12 2.2Z',
    'M2 23C2 18.8 6 17 12 17C18 17 22 18.8 22 23Z',
  ),

  confirmIconXMLData: drawing(
    200,
    '#009d00',
    line(17, 3.5, 2.5, 3.5, 2.5, 21.5, 20, 21.5, 20, 12),
    thickLine(2.8, 7, 11, 11.5, 15.5, 21.5, 4),
  ),
  cancelServiceIconXMLData: drawing(
    200,
    '#ea1b1b',
    calendar,
    thickLine(2, 9, 12.6, 15, 18.2),
    thickLine(2, 15, 12.6, 9, 18.2),
  ),
  newIconXMLData: coloredDrawing(
    200,
    ['#ff8900', thickLine(12, 7, 12, 17, 12)],
    [
      WHITE,
      thickLine(1.4, 4.4, 15, 4.4, 9, 8.2, 15, 8.2, 9),
      thickLine(1.3, 10.6, 13, 14, 13, 13.6, 11.6, 12.3, 11, 11, 11.6, 10.5, 13, 11, 14.5, 12.4, 15, 13.7, 14.6),
      thickLine(1.3, 15.8, 11, 16.8, 15, 18.1, 12, 19.4, 15, 20.4, 11),
    ],
  ),
  unscheduledIconXMLData: drawing(
    200,
    WHITE,
    calendar,
    thickLine(1.6, 9.9, 12.9, 10.5, 11.8, 12, 11.3, 13.5, 11.8, 14, 13, 13.4, 14.2, 12.2, 15, 12, 16.2),
    disc(12, 18.6, 1),
  ),
  heedwellXMLData: drawing(200, WHITE, HEEDWELL_MARK),

  cancelButtonXMLData: closeIcon(WHITE),
  plusIconXMLData: drawing(200, '#090', cut(disc(12, 12, 11.5), plusSign(12, 12, 6.5, 2.8))),
  minusIconXMLData: drawing(200, 'red', cut(disc(12, 12, 11.5), box(5.5, 10.6, 13, 2.8))),

  SyncDrawerIcon: drawing(
    [72, 87],
    BLACK,
    arc(12, 12, 7.4, 190, 325, 2),
    poly(14.6, 8.6, 20.6, 9.4, 20.4, 3.2),
    arc(12, 12, 7.4, 10, 145, 2),
    poly(9.4, 15.4, 3.4, 14.6, 3.6, 20.8),
  ),
  ChangeCommunity: drawing(
    [118, 66],
    BLACK,
    ring(12, 8.7, 2.9, 1.2),
    arc(12, 17.9, 4.7, 180, 360, 1.2),
    ring(4.6, 10.2, 2.2, 1.2),
    arc(4.3, 17.9, 3.6, 180, 300, 1.2),
    ring(19.4, 10.2, 2.2, 1.2),
    arc(19.7, 17.9, 3.6, 240, 360, 1.2),
  ),
  ResidentIcon: drawing(
    [185, 175],
    BLACK,
    ring(12, 7.4, 5.2),
    'M2.4 22.6C2.4 17 6.2 14 12 14C17.8 14 21.6 17 21.6 22.6ZM4.3 20.8L19.7 20.8C19.2 17.5 16.4 15.8 12 15.8C7.6 15.8 4.8 17.5 4.3 20.8Z',
  ),
  discardButtonXMLData: drawing(200, '#807f7f', documentBehindBadge, crossBadge),
  servicesModuleSelectionData: drawing(
    [25, 32],
    '#0078DB',
    clipboard,
    line(6.8, 10.9, 8.2, 12.3, 10.6, 9.5),
    line(13, 11, 17, 11),
    line(6.8, 16.9, 8.2, 18.3, 10.6, 15.5),
    line(13, 17, 17, 17),
  ),
  MedPassBlue: medPass(BLUE),
  MedPassBlack: medPass(BLACK),
  PrePourBlue: prePour(BLUE),
  PrePourBlack: prePour(BLACK),

  communityIcon: drawing(
    [100, 56],
    BLUE,
    disc(12, 8.3, 2.9),
    'M6.9 18.6C6.9 14.4 8.8 12.2 12 12.2C15.2 12.2 17.1 14.4 17.1 18.6Z',
    disc(4.6, 10, 2.2),
    'M0.6 18.6C0.6 15 2 13.1 4.6 13.1C5.4 13.1 6.1 13.3 6.7 13.6C5.9 15 5.6 16.7 5.6 18.6Z',
    disc(19.4, 10, 2.2),
    'M23.4 18.6C23.4 15 22 13.1 19.4 13.1C18.6 13.1 17.9 13.3 17.3 13.6C18.1 15 18.4 16.7 18.4 18.6Z',
  ),
  lock: drawing(
    [100, 130],
    '#757575',
    cut(box(3.4, 10.6, 17.2, 12.6), disc(12, 15.6, 1.7), box(11.2, 17.2, 1.6, 2.8)),
    arc(12, 7, 5, 180, 360, 2.4),
    thickLine(2.4, 7, 7, 7, 11),
    thickLine(2.4, 17, 7, 17, 11),
  ),
  alert: drawing(
    [119, 107],
    '#e64422',
    cut(poly(12, 2, 23.4, 22, 0.6, 22), poly(10.7, 8.6, 13.3, 8.6, 12.9, 15.6, 11.1, 15.6), disc(12, 18.4, 1.3)),
  ),
  downloadDumped: drawing(
    26,
    '#0076d8',
    thickLine(2.2, 12, 2.5, 12, 14.5),
    thickLine(2.2, 6.6, 9.6, 12, 15, 17.4, 9.6),
    thickLine(2.2, 2.5, 15.5, 2.5, 21, 21.5, 21, 21.5, 15.5),
  ),
  deleteIcon: drawing(
    34,
    '#464646',
    line(3.5, 6, 20.5, 6),
    line(9, 5.6, 9, 2.8, 15, 2.8, 15, 5.6),
    line(5.4, 6, 6.6, 21.5, 17.4, 21.5, 18.6, 6),
    line(10, 10, 10, 17.5),
    line(14, 10, 14, 17.5),
  ),
  blackExpand: drawing(80, BLACK, thickLine(2.2, 5, 5, 12, 12, 5, 19), thickLine(2.2, 12.5, 5, 19.5, 12, 12.5, 19)),
} as const;
