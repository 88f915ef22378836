export * from './clean';
export { getRegExp } from './letters';
export { isRulersName } from './rulers';
export {
  addPeriods,
  type CslName,
  type NameFormat,
  removeCommas,
  toBibtex,
  toCSL,
  toRis,
  writeNames as toString,
} from './write';
