import { shallowEqual } from 'react-redux';

/** Answers with the same object until it is asked about something else: what is drawn from it then needn't be drawn anew. */
export function remembered<Asked extends object, Answer>(work: (asked: Asked) => Answer): (asked: Asked) => Answer {
  let last: { asked: Asked; answer: Answer } | undefined;
  return (asked) => {
    if (!last || !shallowEqual(last.asked, asked)) last = { asked, answer: work(asked) };
    return last.answer;
  };
}
