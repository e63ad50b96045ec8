import { type ChildProcess, spawn } from 'node:child_process';

const APP_PORT = '8090';

const children: ChildProcess[] = [];

function run(command: string, args: readonly string[]): void {
  const child = spawn(command, args, {
    stdio: 'inherit',
    env: { ...process.env, EXPO_OFFLINE: '1', EXPO_PUBLIC_CLOUD_HOST: 'http://localhost:8081' },
  });
  child.on('exit', (code) => {
    for (const other of children) other.kill();
    process.exitCode = code ?? 1;
  });
  children.push(child);
}

// The bundler's own port, 8081, belongs to the server.
run('tsx', ['server/main.ts']);
run('expo', ['start', '--web', '--port', APP_PORT]);
console.log(`\nThe app: http://localhost:${APP_PORT} (the first page takes a moment)\n`);
