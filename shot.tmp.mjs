import s from '@sparticuz/chromium'; import { chromium } from 'playwright-core';
const b = await chromium.launch({ executablePath: await s.executablePath(), args: s.args });
const p = await b.newPage({ viewport: { width: 1200, height: Number(process.argv[4] ?? 460) } }); await p.goto('file://' + process.argv[2]); await p.screenshot({ path: process.argv[3] }); await b.close();
