export { AbstractPlugin, jsonIn, type Reply, type Strategy } from './AbstractPlugin';
export { type Answer, answerOf, Failure } from './Failure';
export { createRateLimit, type RateLimit } from './rateLimit';
