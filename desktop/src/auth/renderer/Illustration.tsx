import { uiConstants } from '@reflorium/ui';

const { blue, green } = uiConstants.colors.light;

const line = (y: number, width: number) => <path key={y} d={`M46 ${y}h${width}`} />;

/** References on their way into a document. */
export const Illustration = () => (
  <svg width="181" height="190" viewBox="0 0 229 243" fill="none" aria-hidden="true">
    <rect x="22" y="14" width="142" height="190" rx="10" fill="white" />
    <g stroke={blue[200]} strokeWidth="7" strokeLinecap="round">
      {[line(44, 62), line(68, 94), line(86, 94), line(104, 40), line(134, 94), line(152, 94), line(170, 54)]}
    </g>
    <path d="M100 104h32" stroke={green[300]} strokeWidth="13" strokeLinecap="round" />
    <path
      d="M149 104h12c18 0 24 14 24 40"
      stroke={green[300]}
      strokeWidth="4"
      strokeLinecap="round"
      strokeDasharray="1 9"
    />
    <g strokeWidth="3" stroke={blue[800]}>
      <rect x="128" y="206" width="94" height="25" rx="5" fill={blue[400]} />
      <rect x="136" y="181" width="82" height="25" rx="5" fill={blue[200]} />
      <rect x="126" y="156" width="90" height="25" rx="5" fill={green[300]} />
      <path d="M140 206v25M149 206v25M204 181v25M138 156v25M147 156v25" />
    </g>
  </svg>
);
