/** Shown when the connection is lost while recordings are still waiting to be uploaded. */
export { InternetNotAvailable as InternetNotAvailableWhileUpload } from './InternetNotAvailable';
