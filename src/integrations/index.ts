import dropbox from './dropbox'
import emailing from './emailing'
import googleDrive from './google-drive'
import oneDrive from './onedrive'
import sso from './sso'

/** Each adds to lists of the application, in this order. All of those show only once the cards have come. */
export default [googleDrive, oneDrive, dropbox, emailing, sso]
