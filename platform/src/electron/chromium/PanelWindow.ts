import type { Point, Size } from 'electron';
import type { FrameEvents } from '../desk';
import { choiceChannel, type Panel, type PanelChoice, panelChannel } from '../panel/protocol';
import { type PageMessage, pack, unpack } from '../wire';
import type { Browser } from './Browser';
import { ChromiumFrame } from './ChromiumFrame';

/** A small window of the desk itself, as large as what it shows. */
export class PanelWindow {
  readonly #frame: ChromiumFrame;
  readonly #place: (size: Size) => Point;
  #panel: Panel;
  #loaded = false;
  #shown = false;

  /** `place` says where a window of a size belongs, `left` is told when the user has turned to something else. */
  constructor(
    browser: Browser,
    script: string,
    panel: Panel,
    place: (size: Size) => Point,
    onChoice: (choice: PanelChoice) => void,
    onKeys: FrameEvents['keys'],
  ) {
    this.#panel = panel;
    this.#place = place;
    const nothing = () => {};
    const events: FrameEvents = {
      focus: (focused) => {
        if (!focused && this.#panel.kind === 'menu') onChoice({ type: 'cancel' });
      },
      closeRequest: () => {
        onChoice({ type: 'cancel' });
        return false;
      },
      closed: nothing,
      moved: nothing,
      preferredSize: (size) => this.#fit(size),
      navigation: () => false,
      windowOpen: () => false,
      domReady: nothing,
      loaded: () => {
        this.#loaded = true;
        this.show(this.#panel);
      },
      titled: nothing,
      console: nothing,
      crashed: nothing,
      message: (text) => {
        const message = unpack(text) as PageMessage;
        if (message.channel === choiceChannel) onChoice(message.values[0] as PanelChoice);
      },
      question: () => Promise.resolve(pack(null)),
      keys: onKeys,
      request: ({ headers }) => Promise.resolve(headers),
      login: () => Promise.resolve(undefined),
    };
    const bounds = { x: 0, y: 0, width: 300, height: 100 };
    this.#frame = new ChromiumFrame(
      browser,
      { bounds, title: '', preload: script, framed: false, transparent: false, reportsPreferredSize: true },
      events,
    );
    const title = panel.kind === 'tray' ? panel.toolTip : panel.kind;
    void this.#frame
      .load(`data:text/html,<!doctype html><title>${encodeURIComponent(title)}</title>`)
      .catch(nothing);
  }

  show(panel: Panel): void {
    this.#panel = panel;
    if (this.#loaded) this.#frame.send(pack({ kind: 'send', channel: panelChannel, values: [panel] }));
  }

  #fit(size: Size): void {
    // The empty page reports too.
    if (!this.#loaded || size.height < 10) return;
    this.#frame.setBounds({ ...this.#place(size), ...size });
    // The tray must not take the focus whenever it changes.
    if (!this.#shown) this.#frame.show(this.#panel.kind !== 'tray');
    this.#shown = true;
  }

  close(): void {
    this.#frame.close();
  }
}
