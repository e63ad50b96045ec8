import { type ComponentRef, createContext, type RefObject } from 'react';
import { Keyboard, type ScrollViewInstance, type View } from 'react-native';

import { uprightHeight } from '../../platform/deviceKind';
import { isTabletOrIpad } from '../../shell/deviceUtils';

type Field = ComponentRef<typeof View>;
type Frame = RefObject<Field | null>;

/** Frame around a field, including its title. Scrolling to the field brings the whole frame into view. */
export const FrameContext = createContext<Frame | undefined>(undefined);

/** The dose that a field belongs to. Screen readers need its name, because several doses can have the same fields. */
export const DoseContext = createContext<{ name: string; titleId: string } | undefined>(undefined);

/** Bit that `compareDocumentPosition` sets if the other field comes later in the document. */
const FOLLOWING = 4;

/** Height of the form while the keyboard is open. */
const HEIGHT_WITH_KEYBOARD = isTabletOrIpad() ? 200 : Math.max(140, uprightHeight - 480);

/** Space above a field after scrolling to it. Smaller than the gap between fields, which hides the previous one. */
const ABOVE_FRAME = 8;

export const fieldKey = (Unique_Id: string, field: string): string => `${Unique_Id} ${field}`;

/** Key of the heading with the dose's name. */
export const nameKey = (Unique_Id: string): string => fieldKey(Unique_Id, 'name');

const doseOf = (key: string): string => key.slice(0, key.lastIndexOf(' '));

/** The form's fields in display order. Used by "Next" on the keyboard, and to focus the field that blocks an action. */
export class FieldChain {
  private readonly fields = new Map<string, Field>();
  private readonly frames = new Map<string, Frame>();
  /** Keys of the fields that accept typing. The others are only scrolled into view. */
  private readonly editable = new Set<string>();
  private scroll: ScrollViewInstance | null = null;
  private content: Field | null = null;

  keepScroll = (scroll: ScrollViewInstance | null): void => {
    this.scroll = scroll;
  };

  keepContent = (content: Field | null): void => {
    this.content = content;
  };

  /** Returns a `ref` callback that registers a field. */
  bind(key: string, isTyped: boolean, frame?: Frame): (field: Field | null) => void {
    return (field) => {
      if (field) this.fields.set(key, field);
      else this.fields.delete(key);
      if (field && isTyped) this.editable.add(key);
      else this.editable.delete(key);
      if (field && frame) this.frames.set(key, frame);
      else this.frames.delete(key);
    };
  }

  focus(key: string): void {
    if (this.editable.has(key)) this.fields.get(key)?.focus();
    this.show(key);
  }

  /**
   * Scrolls a field into view. If there is space, also shows the name of its dose, because other doses can have the same
   * fields.
   */
  show(key: string): void {
    const { content } = this;
    const field = this.fields.get(key);
    const name = this.fields.get(nameKey(doseOf(key)));
    if (!field || !name || !content) return;
    const target = this.frames.get(key)?.current ?? field;
    // Measure both at once: the answers come in this order. Waiting for the first one could delay the scroll until the
    // focus has moved.
    let nameY = 0;
    name.measureLayout(content, (_x, y) => {
      nameY = y;
    });
    target.measureLayout(content, (_x, y, _width, height) => {
      const top = y + height - nameY > HEIGHT_WITH_KEYBOARD ? y : nameY;
      this.scroll?.scrollTo({ y: Math.max(0, top - ABOVE_FRAME) });
    });
  }

  /**
   * Moves the focus to the next field. This must be synchronous because the first digits would otherwise go to the
   * previous field. Follows the document order because fields in the same row can differ in vertical position.
   */
  next(key: string): void {
    const isBefore = (left: string, right: string): boolean => {
      const [field, other] = [this.fields.get(left), this.fields.get(right)];
      return field !== undefined && other !== undefined && (field.compareDocumentPosition(other) & FOLLOWING) !== 0;
    };
    const [following] = [...this.editable]
      .filter((other) => isBefore(key, other))
      .sort((left, right) => (isBefore(left, right) ? -1 : 1));
    if (following === undefined) Keyboard.dismiss();
    else this.focus(following);
  }
}
