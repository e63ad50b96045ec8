import { type ComponentRef, createContext, type RefObject } from 'react';
import { Keyboard, type ScrollViewInstance, type View } from 'react-native';

type Field = ComponentRef<typeof View>;
type Frame = RefObject<Field | null>;

/** The frame around a field, with its title. Scrolling to the field brings the whole frame into view. */
export const FrameContext = createContext<Frame | undefined>(undefined);

/** The bit that `compareDocumentPosition` sets if the other field comes later. */
const FOLLOWING = 4;

/** Space above a field after scrolling to it: less than the gap between fields, so the previous one is hidden. */
const ABOVE_FRAME = 8;

export const fieldKey = (Unique_Id: string, field: string): string => `${Unique_Id} ${field}`;

/** The fields of the form in the order of the screen, for "Next" and for an action that stops at one of them. */
export class FieldChain {
  private readonly fields = new Map<string, Field>();
  private readonly frames = new Map<string, Frame>();
  /** The keys of the fields that accept typing. The others are only scrolled into view. */
  private readonly editable = new Set<string>();
  private scroll: ScrollViewInstance | null = null;
  private content: Field | null = null;

  keepScroll = (scroll: ScrollViewInstance | null): void => {
    this.scroll = scroll;
  };

  keepContent = (content: Field | null): void => {
    this.content = content;
  };

  /** Returns the `ref` that registers a field. */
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

  /** Brings a field into view. */
  show(key: string): void {
    const field = this.fields.get(key);
    if (!field || !this.content) return;
    const target = this.frames.get(key)?.current ?? field;
    target.measureLayout(this.content, (_x, y) => {
      this.scroll?.scrollTo({ y: Math.max(0, y - ABOVE_FRAME) });
    });
  }

  /**
   * Moves the focus immediately: after a delay, the first digits would go to the previous field. Fields follow the
   * order of the document, because in one row a box can stand higher than its neighbor.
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
