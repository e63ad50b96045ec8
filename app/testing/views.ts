import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

import { PATIENCE } from './patience';

configure({ asyncUtilTimeout: PATIENCE });

// Unmount components after each test. Otherwise they would keep running after the window is gone.
afterEach(cleanup);
