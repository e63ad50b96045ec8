/** The connection was lost with recordings still on the device. */
export { InternetNotAvailable as InternetNotAvailableWhileUpload } from './InternetNotAvailable';
