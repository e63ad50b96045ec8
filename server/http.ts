import type { IncomingMessage, ServerResponse } from 'node:http';

import { BadRequest } from './badRequest';
import type { Row } from './store';

const MAX_BYTES = 64 * 1024 * 1024;

export async function readBody(request: IncomingMessage): Promise<Row> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_BYTES) throw new BadRequest('The request is too large');
    chunks.push(chunk);
  }
  const text = Buffer.concat(chunks).toString('utf8');
  if (request.headers['content-type']?.includes('form-urlencoded')) {
    return Object.fromEntries(new URLSearchParams(text));
  }
  return text === '' ? {} : readRecord(text);
}

function readRecord(text: string): Row {
  try {
    const body: unknown = JSON.parse(text);
    if (typeof body === 'object' && body !== null && !Array.isArray(body)) return body as Row;
  } catch {
    // Falls through to the error below.
  }
  throw new BadRequest('The request holds no JSON record');
}

/** Sends a JSON response. The CORS headers are needed because the app's page has a different origin. */
export function sendText(request: IncomingMessage, response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, {
    'Content-Type': 'application/json',
    'Access-Control-Allow-Origin': '*',
    'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '*',
    'Access-Control-Max-Age': '600',
  });
  response.end(text);
}
