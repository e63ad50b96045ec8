import { shallowEqual } from 'react-redux';

/** Returns the same object as long as the arguments are equal, so that views based on it don't render again. */
export function remembered<Asked extends object, Answer>(work: (asked: Asked) => Answer): (asked: Asked) => Answer {
  let last: { asked: Asked; answer: Answer } | undefined;
  return (asked) => {
    if (!last || !shallowEqual(last.asked, asked)) last = { asked, answer: work(asked) };
    return last.answer;
  };
}
