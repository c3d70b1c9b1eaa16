import { attributes, elementFrom, find } from "./elements.ts";
import { clockTime } from "./formats.ts";
import { icon } from "./icons.ts";

interface Mark {
  readonly at: number;
  readonly state?: string;
}

interface Transport {
  readonly attach: (media: HTMLMediaElement | null) => void;
  readonly setMarks: (marks: readonly Mark[]) => void;
  readonly video: HTMLMediaElement | null;
}

const nearSeconds = 0.6;

/** Fills a container with the bar that plays, seeks and mutes a recording. */
export function transport(container: HTMLElement, first: HTMLMediaElement | null): Transport {
  container.innerHTML = `
    <button type="button" class="zk-btn zk-icon-only zk-sm" data-act="play" aria-label="Play">${icon("play", 14, "zk-fill")}</button>
    <span class="zk-time"><b>0:00</b> / <span>0:00</span></span>
    <div class="zk-scrub" role="slider" aria-label="Seek">
      <div class="zk-scrub-track"><div class="zk-scrub-fill"></div></div>
      <div class="zk-scrub-marks"></div>
      <div class="zk-scrub-head"></div>
    </div>
    <button type="button" class="zk-btn zk-icon-only zk-sm" data-act="sound" aria-label="Sound on">${icon("mute")}</button>`;
  const part = (selector: string) => find(selector, container)!;
  const play = part('[data-act="play"]');
  const sound = part('[data-act="sound"]');
  const scrub = part(".zk-scrub");
  const marksRow = part(".zk-scrub-marks");
  const time = part(".zk-time");

  let media: HTMLMediaElement | null = null;
  let marks: readonly Mark[] = [];
  let detached = new AbortController();
  const lengthOf = () => (media && Number.isFinite(media.duration) ? media.duration : 0);

  const seekTo = ({ clientX }: PointerEvent) => {
    const { left, width } = scrub.getBoundingClientRect();
    if (media && width > 0)
      media.currentTime = Math.min(1, Math.max(0, (clientX - left) / width)) * lengthOf();
  };
  const drawPlay = () => {
    const isPaused = !media || media.paused;
    play.innerHTML = icon(isPaused ? "play" : "pause", 14, "zk-fill");
    play.setAttribute("aria-label", isPaused ? "Play" : "Pause");
  };
  const drawSound = () => {
    const isMuted = !media || media.muted;
    sound.innerHTML = icon(isMuted ? "mute" : "volume");
    sound.setAttribute("aria-pressed", String(!isMuted));
  };
  const drawMarks = () => {
    const length = lengthOf();
    marksRow.replaceChildren(...(length ? marks.map((mark) => markButton(mark, length)) : []));
  };
  const follow = () => {
    const now = media?.currentTime ?? 0;
    const length = lengthOf();
    scrub.style.setProperty("--t", length ? (now / length).toFixed(4) : "0");
    write(time.firstElementChild!, clockTime(now));
    write(time.lastElementChild!, clockTime(length));
    for (const button of marksRow.children) {
      const isNear = Math.abs(Number((button as HTMLElement).dataset["at"]) - now) <= nearSeconds;
      if (isNear) button.setAttribute("aria-current", "true");
      else button.removeAttribute("aria-current");
    }
  };

  const attach = (next: HTMLMediaElement | null) => {
    detached.abort();
    detached = new AbortController();
    const { signal } = detached;
    media = next;
    for (const name of ["play", "pause"]) next?.addEventListener(name, drawPlay, { signal });
    next?.addEventListener("durationchange", drawMarks, { signal });
    next?.addEventListener("volumechange", drawSound, { signal });
    drawPlay();
    drawSound();
    drawMarks();
    follow();
    const step = () => {
      if (signal.aborted) return;
      follow();
      requestAnimationFrame(step);
    };
    if (next) requestAnimationFrame(step);
  };

  play.addEventListener("click", () => {
    if (media?.paused) void media.play().catch(() => drawPlay());
    else media?.pause();
  });
  sound.addEventListener("click", () => {
    if (media) media.muted = !media.muted;
  });
  marksRow.addEventListener("click", (event) => {
    const button = (event.target as Element).closest<HTMLElement>(".zk-scrub-mark");
    if (!button || !media) return;
    event.stopPropagation();
    media.currentTime = Number(button.dataset["at"]);
    media.pause();
  });
  scrub.addEventListener("pointerdown", (event) => {
    if (!lengthOf() || (event.target as Element).closest(".zk-scrub-mark")) return;
    scrub.setPointerCapture(event.pointerId);
    scrub.toggleAttribute("data-dragging", true);
    seekTo(event);
  });
  scrub.addEventListener("pointermove", (event) => {
    if (scrub.hasAttribute("data-dragging")) seekTo(event);
  });
  for (const name of ["pointerup", "pointercancel"])
    scrub.addEventListener(name, () => scrub.toggleAttribute("data-dragging", false));
  new ResizeObserver(() => scrub.style.setProperty("--w", `${scrub.clientWidth}px`)).observe(scrub);

  attach(first);
  return {
    attach,
    setMarks(next) {
      marks = next;
      drawMarks();
    },
    get video() {
      return media;
    },
  };
}

function markButton({ at, state = "" }: Mark, length: number): HTMLElement {
  const place = `${Number(((at / length) * 100).toFixed(4))}%`;
  const look = {
    "data-at": at,
    "data-state": state,
    style: `left:${place}`,
    "aria-label": `Note at ${clockTime(at)}`,
  };
  return elementFrom(`<button type="button" class="zk-scrub-mark"${attributes(look)}></button>`);
}

/** Every write counts as a change of the page, so what says the same already is left alone. */
function write(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
