/** Shown when the connection is lost while recordings are still waiting for upload. */
export { InternetNotAvailable as InternetNotAvailableWhileUpload } from './InternetNotAvailable';
