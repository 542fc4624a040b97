// Every type of fields, one line each. Each is also a service of its name.
export { attributeTypeBool } from './bool'
export { attributeTypeCard } from './card'
export { attributeTypeChoice, attributeTypeRemoteChoice } from './choice'
export { attributeTypeContent } from './content'
export { attributeTypeDate } from './date'
export {
  attributeTypeHeader,
  attributeTypeSeparator,
  attributeTypeSpacer,
  attributeTypeStatictext,
} from './decoration'
export { attributeTypeEncryptedText } from './encryptedText'
export { attributeTypeFiles } from './files'
export { attributeTypeFormula } from './formula'
export { attributeTypeGroupType, attributeTypeGroupTypeMultipleChoice } from './groupType'
export { attributeTypeIndicators } from './indicators'
export { attributeTypeLabels } from './labels'
export { attributeTypeLikes } from './likes'
export { attributeTypeLocation } from './location'
export { attributeTypeMembers } from './members'
export { attributeTypeNumber } from './number'
export { attributeTypeProject } from './project'
export { attributeTypeRelationships } from './relationships'
export { attributeTypeRemoteActionButton, attributeTypeRemoteValue } from './remote'
export {
  attributeTypeEmail,
  attributeTypePhone,
  attributeTypeSkype,
  attributeTypeText,
  attributeTypeUrl,
} from './shortTexts'
export { attributeTypeSize } from './size'
export { attributeTypeState } from './state'
export { attributeTypeTime } from './time'
