import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

import { PATIENCE } from './patience';

configure({ asyncUtilTimeout: PATIENCE });

// What is still on the screen would go on working when the window has gone.
afterEach(cleanup);
