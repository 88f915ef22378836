import { defineAction } from '../../store/common/defineAction';

export const startUpAction = defineAction('START_UP');
