import { shallowEqual } from 'react-redux';

/**
 * Memoizes the last call of a function. As long as the arguments are equal, it returns the same object, so that views
 * that depend on it don't re-render.
 */
export function remembered<Asked extends object, Answer>(work: (asked: Asked) => Answer): (asked: Asked) => Answer {
  let last: { asked: Asked; answer: Answer } | undefined;
  return (asked) => {
    if (!last || !shallowEqual(last.asked, asked)) last = { asked, answer: work(asked) };
    return last.answer;
  };
}
