import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

import { PATIENCE } from './patience';

configure({ asyncUtilTimeout: PATIENCE });

// A component that is still mounted would go on working after the window is gone.
afterEach(cleanup);
