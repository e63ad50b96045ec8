import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

const NODE_ENGINE = join(import.meta.dirname, 'nodeEngine.ts');

/** Message from the engine: a timer to start, a function to call, an answer, or news for the device. */
interface Said {
  timer?: number;
  delay?: number;
  call?: number;
  name?: string;
  args?: unknown;
  answer?: unknown;
  failure?: string;
}

/** Everything that was sent to an engine (`told`) and printed by it (`said`) in one run. */
export interface Recording {
  told: string[];
  said: string[];
}

export interface EngineOptions<News> {
  /** Path of the JavaScript engine that real devices use. Defaults to Node. */
  program?: string | undefined;
  zone: string;
  /** Functions that the native side needs but that can't run inside the engine. */
  works: Readonly<Record<string, (args: never) => unknown>>;
  onNews: (news: News) => void;
  recording?: Recording | undefined;
}

/** JavaScript engine in a child process. It receives code line by line, and responds with lines of JSON. */
export class Engine<News> {
  private readonly process: ChildProcess;
  private readonly timers = new Set<NodeJS.Timeout>();
  private readonly questions: ((answer: unknown) => void)[] = [];

  constructor(private readonly options: EngineOptions<News>) {
    const { program, zone } = options;
    // These flags make the engine compile all code ahead of time, as in an app on a device.
    const [command, ...flags] = program ? [program, '-O', '-eager'] : [process.execPath, NODE_ENGINE];
    this.process = spawn(command, flags, { stdio: ['pipe', 'pipe', 'inherit'], env: { ...process.env, TZ: zone } });
    // Ignore errors about lines that were still being sent when the engine was killed.
    this.process.stdin?.on('error', () => undefined);
    if (this.process.stdout) createInterface({ input: this.process.stdout }).on('line', this.handleLine);
  }

  async kill(): Promise<void> {
    for (const timer of this.timers) clearTimeout(timer);
    if (this.process.exitCode !== null) return;
    const exited = new Promise((resolve) => this.process.once('exit', resolve));
    this.process.kill('SIGKILL');
    await exited;
  }

  run(line: string): void {
    this.options.recording?.told.push(line);
    this.write(line);
  }

  private write(line: string): void {
    this.process.stdin?.write(`${line}\n`);
  }

  runScript(code: string): void {
    this.options.recording?.told.push(code);
    const tell = "print('@@' + JSON.stringify({ failure: String(error.stack) }))";
    this.write(`try { $262.evalScript(${JSON.stringify(code)}); } catch (error) { ${tell}; }`);
  }

  /** Runs a command of the native side, and returns its result. */
  ask<Answer>(command: string, ...args: unknown[]): Promise<Answer> {
    return new Promise((resolve) => {
      this.questions.push(resolve as (answer: unknown) => void);
      this.send({ command, args });
    });
  }

  private send(message: object): void {
    this.run(`__receive(${JSON.stringify(message)})`);
    this.run('__rest()');
  }

  private handleLine = (line: string): void => {
    this.options.recording?.said.push(line);
    const start = line.indexOf('@@');
    if (start < 0) return;
    const said = JSON.parse(line.slice(start + 2)) as Said;
    if ('answer' in said) this.questions.shift()?.(said.answer);
    else if (said.timer !== undefined) this.startTimer(said.timer, said.delay);
    else if (said.call !== undefined) void this.answer(said.call, said.name ?? '', said.args);
    else this.options.onNews(said as News);
  };

  private startTimer(timer: number, delay: number | undefined): void {
    const running = setTimeout(() => {
      this.timers.delete(running);
      this.send({ timer });
    }, delay);
    this.timers.add(running);
  }

  private async answer(call: number, name: string, args: unknown): Promise<void> {
    try {
      this.send({ call, result: await this.options.works[name]?.(args as never) });
    } catch (error) {
      this.send({ call, error: (error as Error).message });
    }
  }
}
