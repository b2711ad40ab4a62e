import { codePicture } from './codePicture'
import { forgetPosition } from './photoPosition'
import { codeText, drawPromotion } from './promotionPicture'
import { sheet } from './sheet'

/** All that works long. `core/beside.ts` has it done; lint keeps the libraries for it out of the requests. */
export const works = { codePicture, codeText, drawPromotion, forgetPosition, sheet }
