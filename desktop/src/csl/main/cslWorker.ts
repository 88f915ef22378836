import { answerQuestions } from '../../thread/main/answerQuestions';
import { createCslAnswers } from './createCslAnswers';

/** The worker thread that formats citations. */
answerQuestions(createCslAnswers());
