/** Request timeouts, in ms. */
export const PATIENCE = {
  LOGIN: 15_000,
  /** Queries and small changes that the user is waiting for. */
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

/** Aborts all requests in flight, because nobody is waiting for them anymore. */
export function endRequests(): void {
  for (const end of underWay) end();
}

/**
 * Sends a POST request. Used for all calls to a server. Throws if the request fails or takes longer than `patience`.
 */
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
