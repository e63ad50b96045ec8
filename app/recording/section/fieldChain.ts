import { type ComponentRef, createContext, type RefObject } from 'react';
import { Keyboard, type ScrollViewInstance, type View } from 'react-native';

type ViewInstance = ComponentRef<typeof View>;
type Field = Pick<ViewInstance, 'measureLayout' | 'focus'>;
type Frame = RefObject<ViewInstance | null>;

/** What is around a field, with its title: a field comes into view as a whole. */
export const FrameContext = createContext<Frame | undefined>(undefined);

interface Place {
  key: string;
  x: number;
  y: number;
}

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
  private content: ViewInstance | null = null;

  keepScroll = (scroll: ScrollViewInstance | null): void => {
    this.scroll = scroll;
  };

  keepContent = (content: ViewInstance | null): void => {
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
    const field = this.fields.get(key);
    if (!field || !this.content) return;
    if (this.typed.has(key)) field.focus();
    const whole = this.frames.get(key)?.current ?? field;
    whole.measureLayout(this.content, (_x, y) => {
      this.scroll?.scrollTo({ y: Math.max(0, y - ABOVE_FRAME) });
    });
  }

  next(key: string): void {
    this.measure((places) => {
      const position = places.findIndex((place) => place.key === key);
      const following = places.slice(position + 1).find((place) => this.typed.has(place.key));
      if (following) this.focus(following.key);
      else Keyboard.dismiss();
    });
  }

  private measure(use: (places: Place[]) => void): void {
    const places: Place[] = [];
    for (const [key, field] of this.fields) {
      if (!this.content) return;
      field.measureLayout(this.content, (x, y) => {
        places.push({ key, x, y });
        if (places.length === this.fields.size) use(places.sort((left, right) => left.y - right.y || left.x - right.x));
      });
    }
  }
}
