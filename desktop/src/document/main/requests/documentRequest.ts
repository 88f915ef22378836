import type { XmlRecord } from '../../../wordWire/common/xmlValues';
import type { Citing } from '../citing';
import type { DocProcessor } from '../createDocProcessor';
import type { DocumentServices } from '../documentServices';

/** A request of Word about one document. */
export interface DocumentRequest {
  document: DocProcessor;
  value: XmlRecord;
  services: DocumentServices;
  citing: Citing;
}
