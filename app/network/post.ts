/** How long an answer may take, in milliseconds. */
export const PATIENCE = {
  LOGIN: 15_000,
  /** Questions and small changes, for which somebody waits. */
  QUESTION: 60_000,
  /** Uploads, and downloads of whole lists. */
  TRANSFER: 300_000,
} as const;

export interface Answer {
  isOk: boolean;
  status: number;
  text: string;
}

async function exchange(url: string, request: RequestInit): Promise<Answer> {
  const response = await fetch(url, request);
  return { isOk: response.ok, status: response.status, text: await response.text() };
}

const underWay = new Set<() => void>();

/** Ends what is still without an answer: nobody waits for it any more. */
export function endRequests(): void {
  for (const end of underWay) end();
}

/** Every call to a server. One that stays silent for too long ends like one whose answer was lost: it throws. */
export async function post(
  url: string,
  headers: Readonly<Record<string, string>>,
  body: string,
  patience: number = PATIENCE.QUESTION,
): Promise<Answer> {
  const controller = new AbortController();
  let end = (): void => undefined;
  const silence = new Promise<never>((_resolve, reject) => {
    end = () => {
      reject(new Error('Could not connect to server'));
      controller.abort();
    };
  });
  const timer = setTimeout(end, patience);
  underWay.add(end);
  try {
    return await Promise.race([exchange(url, { method: 'POST', headers, body, signal: controller.signal }), silence]);
  } finally {
    clearTimeout(timer);
    underWay.delete(end);
  }
}
