export { AbstractPlugin, type Strategy } from './AbstractPlugin';
export { type Answer, answerOf, Failure } from './Failure';
export { jsonIn, type Reply } from './Lookup';
export { createRateLimit, type RateLimit } from './rateLimit';
