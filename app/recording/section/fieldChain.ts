import { type ComponentRef, createContext, type RefObject } from 'react';
import { Keyboard, type ScrollViewInstance, type View } from 'react-native';

type Field = ComponentRef<typeof View>;
type Frame = RefObject<Field | null>;

/** What is around a field, with its title: a field comes into view as a whole. */
export const FrameContext = createContext<Frame | undefined>(undefined);

/** What `compareDocumentPosition` answers of a field further on. */
const FOLLOWING = 4;

/** Less than lies between two fields: of the one before nothing is left in view. */
const ABOVE_FRAME = 8;

export const fieldKey = (Unique_Id: string, field: string): string => `${Unique_Id} ${field}`;

/** The fields of the form in the order of the screen, for "Next" and for an action that stops at one of them. */
export class FieldChain {
  private readonly fields = new Map<string, Field>();
  private readonly frames = new Map<string, Frame>();
  /** What can be typed in; lists, answers and locked boxes only come into view. */
  private readonly typed = new Set<string>();
  private scroll: ScrollViewInstance | null = null;
  private content: Field | null = null;

  keepScroll = (scroll: ScrollViewInstance | null): void => {
    this.scroll = scroll;
  };

  keepContent = (content: Field | null): void => {
    this.content = content;
  };

  /** For a field's `ref`. */
  bind(key: string, isTyped: boolean, frame?: Frame): (field: Field | null) => void {
    return (field) => {
      if (field) this.fields.set(key, field);
      else this.fields.delete(key);
      if (field && isTyped) this.typed.add(key);
      else this.typed.delete(key);
      if (field && frame) this.frames.set(key, frame);
      else this.frames.delete(key);
    };
  }

  focus(key: string): void {
    if (this.typed.has(key)) this.fields.get(key)?.focus();
    this.show(key);
  }

  /** Brings a field into view. */
  show(key: string): void {
    const field = this.fields.get(key);
    if (!field || !this.content) return;
    const whole = this.frames.get(key)?.current ?? field;
    whole.measureLayout(this.content, (_x, y) => {
      this.scroll?.scrollTo({ y: Math.max(0, y - ABOVE_FRAME) });
    });
  }

  /**
   * At once: what is typed meanwhile would still go to the field before. The document has the fields in their order;
   * measured, one box can stand higher than the other beside it.
   */
  next(key: string): void {
    const isBefore = (left: string, right: string): boolean => {
      const [field, other] = [this.fields.get(left), this.fields.get(right)];
      return field !== undefined && other !== undefined && (field.compareDocumentPosition(other) & FOLLOWING) !== 0;
    };
    const [following] = [...this.typed]
      .filter((other) => isBefore(key, other))
      .sort((left, right) => (isBefore(left, right) ? -1 : 1));
    if (following === undefined) Keyboard.dismiss();
    else this.focus(following);
  }
}
