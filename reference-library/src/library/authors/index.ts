export * from './clean';
export { getRegExp } from './letters';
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
