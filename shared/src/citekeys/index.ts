export { cleanCitekey, generateCitekey, type KeysInUse, keepOrRenewCitekey } from './generateCitekey';
export { type CitekeyOptions, validateCitekeyPattern, withCitekeyDefaults } from './options';
export { type CitekeyToken, parseCitekeyPattern } from './pattern';
export { uniqueSuffixGenerators } from './suffixes';
