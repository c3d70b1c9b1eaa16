import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { findLastRow } from "./list-rows.ts";
import { firstVisibleRow } from "./scroll-anchors.ts";
import { coveredHeight, watchOverlays } from "./overlays.ts";

const bottomReachPx = 48;
const glideMs = 80;
const giveBackMs = 260;
const gapAnimationMs = 500;

interface Parts {
  /** Scrolls. Its children are sections of rows, and the blank end after them. */
  readonly list: HTMLElement;
  readonly end: HTMLElement;
  /** Holds the composer, and the notices that float above it. */
  readonly input: HTMLElement;
}

interface Place {
  readonly row: Element;
  readonly top: number;
}

/**
 * Scrolls a conversation by itself while it grows, and never against the person.
 *
 * The list ends in blank space of three kinds. One lets the last message of the person stand at the top, with the
 * answer growing below it. The room takes the place of what goes away below, so that nothing moves; what comes next
 * uses it up. The last one keeps the end clear of what floats above the composer.
 */
export class BottomFollower {
  /** The view follows the end. */
  isSticking = true;

  readonly #parts: Parts;
  readonly #sizes: ResizeObserver;
  readonly #rows: MutationObserver;
  readonly #leaving = new AbortController();
  /** Of the sections. Rows are too many to follow each. */
  readonly #heights = new Map<Element, number>();
  /** Rows that came since the last measuring. */
  #added: readonly Element[] = [];
  readonly #blank = { top: 0, room: 0, notice: 0 };
  #isPositioned = false;
  #topRow: Element | undefined;
  #hasNewTop = false;
  /** From the top of the content. */
  #last: Place | undefined;
  /** The first row in view while the person reads, from the top of the view. */
  #reading: Place | undefined;
  #scrollHeight = 0;
  #scrollTop = 0;
  #target = 0;
  #asked = 0;
  #isGliding = false;
  #skipsFrame = false;

  constructor(parts: Parts) {
    const { list, input } = parts;
    this.#parts = parts;
    this.#sizes = new ResizeObserver((changes) => this.#measure(changes.map(({ target }) => target)));
    this.#sizes.observe(list);
    this.#rows = new MutationObserver((changes) => this.#onRows(changes));
    this.#rows.observe(list, { childList: true });
    const asks = new MutationObserver(() => this.#makeWay());
    asks.observe(list, { attributes: true, attributeFilter: ["data-asked"] });
    this.#take(list.children);
    const stopWatching = watchOverlays(input, () => this.#makeWay());
    this.#listen();
    this.#leaving.signal.addEventListener("abort", () => {
      this.#sizes.disconnect();
      this.#rows.disconnect();
      asks.disconnect();
      stopWatching();
    });
  }

  close(): void {
    this.#leaving.abort();
  }

  /** Shows the end, or a row where the person left it. */
  open(left: { readonly row: Element; readonly offset: number } | undefined): void {
    const { list } = this.#parts;
    this.#take(list.children);
    this.#updateTopSpace();
    this.#isPositioned = true;
    this.#hasNewTop = false;
    this.isSticking = !left;
    this.#scrollTo(left ? this.#placeOf(left.row) - left.offset : this.#largest());
    this.note();
  }

  /** Goes to the end and stays there: the person has just written something. */
  follow(): void {
    this.isSticking = true;
    this.#goDown(true);
  }

  /** Takes note of what the person sees now, right before the list changes. */
  note(): void {
    const { list } = this.#parts;
    this.#last = this.#findLast();
    this.#reading = this.isSticking ? undefined : this.#findReading();
    this.#scrollHeight = list.scrollHeight;
    this.#scrollTop = list.scrollTop;
  }

  #listen(): void {
    const { list } = this.#parts;
    const options = { signal: this.#leaving.signal, passive: true };
    let touchY = 0;
    list.addEventListener("scroll", () => this.#onScroll(), options);
    list.addEventListener("wheel", ({ deltaY }) => deltaY < 0 && this.#letGo(), options);
    list.addEventListener("touchstart", ({ touches }) => (touchY = touches[0]!.clientY), options);
    list.addEventListener(
      "touchmove",
      ({ touches }) => touches[0]!.clientY > touchY && this.#letGo(),
      options,
    );
    list.addEventListener(
      "pointerdown",
      ({ target, offsetX }) => target === list && offsetX >= list.clientWidth && this.#letGo(),
      options,
    );
    // Gaps between rows open and close without any row changing its size.
    const followGaps = () =>
      this.#eachFrame(gapAnimationMs, () => {
        if (list.scrollHeight !== this.#scrollHeight) this.#measure([]);
      });
    list.addEventListener(
      "transitionrun",
      ({ propertyName }) => propertyName === "margin-top" && followGaps(),
      options,
    );
  }

  #letGo(): void {
    this.isSticking = false;
  }

  #onScroll(): void {
    const { scrollTop, scrollHeight } = this.#parts.list;
    // The browser moves the view up by itself when the content gets shorter.
    const hasMovedUp = scrollTop < this.#scrollTop - 0.5 && scrollHeight === this.#scrollHeight;
    this.#scrollTop = scrollTop;
    // Whoever scrolls up a little at a time isn't pulled back on the way.
    if (hasMovedUp) this.#letGo();
    else if (this.#largest() - scrollTop <= bottomReachPx) this.isSticking = true;
    if (!this.#isGliding) this.#shrinkRoom();
    // What came in since the last frame still has to be made room for.
    const isSettled = scrollHeight === this.#scrollHeight;
    this.#reading = isSettled && !this.isSticking ? this.#findReading() : undefined;
  }

  #onRows(changes: readonly MutationRecord[]): void {
    const { list } = this.#parts;
    for (const section of this.#heights.keys()) {
      if (section.parentNode === list) continue;
      this.#sizes.unobserve(section);
      this.#heights.delete(section);
    }
    this.#take(list.children);
    // The browser keeps what is read in its place, except at the very top.
    if (this.#isPositioned && !this.isSticking && list.scrollTop < 1) this.#keepReading();
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes]);
    this.#added = [...this.#added, ...added.filter((row) => row instanceof Element)];
    const removed = changes.flatMap(({ removedNodes }) => [...removedNodes]);
    if (!removed.length) return;
    this.#measure([]);
    const givesBack = removed.some(
      (row) => row instanceof HTMLElement && !row.isConnected && "givesBack" in row.dataset,
    );
    if (givesBack && this.isSticking) this.#giveBack();
  }

  /** A section out of view has no height of its own until it was drawn once. */
  #take(nodes: Iterable<Element>): void {
    const { end } = this.#parts;
    const sections = [...nodes].filter(
      (one): one is HTMLElement => one instanceof HTMLElement && one !== end && !this.#heights.has(one),
    );
    if (!sections.length) return;
    for (const section of sections) section.style.contentVisibility = "visible";
    for (const section of sections) {
      this.#heights.set(section, heightOf(section));
      this.#sizes.observe(section);
      this.#rows.observe(section, { childList: true });
    }
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        for (const section of sections) section.style.contentVisibility = "";
      }),
    );
  }

  #measure(resized: readonly Element[]): void {
    const { list } = this.#parts;
    if (!list.clientHeight) return;
    this.#updateTopSpace();
    const hasArrived =
      this.#hasNewTop ||
      this.#added.some((row) => row.isConnected && !row.classList.contains("work-fold") && heightOf(row) > 1);
    this.#added = [];
    this.#hasNewTop = false;
    const growthAbove = this.#takeGrowthAbove(resized);
    if (!this.#isPositioned || !this.isSticking) {
      if (this.#isPositioned) this.#keepReading();
      else this.#scrollTo(this.#largest());
      this.#target = list.scrollTop;
      this.#shrinkRoom();
      this.note();
      return;
    }

    const shrink = Math.max(0, this.#scrollHeight - list.scrollHeight);
    const base = shrink > 0 ? Math.max(list.scrollTop, this.#target) : list.scrollTop;
    const move = this.#moveOfLastRow() - growthAbove;
    if (move > 0.5) this.#skipsFrame = true;
    const absorbed = Math.min(this.#blank.room, Math.max(0, move));
    const wanted = base + growthAbove + move - absorbed;
    this.#setBlank("room", this.#blank.room - absorbed);
    this.#setBlank("room", Math.max(0, this.#blank.room + Math.min(wanted - this.#largest(), shrink)));
    this.#target = Math.min(wanted, this.#largest());
    if (Math.abs(this.#target - list.scrollTop) >= 0.5) this.#scrollTo(this.#target);
    if (this.#largest() - list.scrollTop > 0.5) this.#goDown(hasArrived);
    this.note();
  }

  /** How much the sections above the view have grown. */
  #takeGrowthAbove(resized: readonly Element[]): number {
    const top = this.#parts.list.getBoundingClientRect().top;
    let growth = 0;
    for (const section of resized) {
      const before = this.#heights.get(section);
      if (before === undefined) continue;
      const { height, bottom } = section.getBoundingClientRect();
      this.#heights.set(section, height);
      if (bottom <= top) growth += height - before;
    }
    return growth;
  }

  #moveOfLastRow(): number {
    const last = this.#findLast();
    return last && last.row === this.#last?.row ? last.top - this.#last.top : 0;
  }

  #findLast(): Place | undefined {
    const row = findLastRow(this.#parts.list, (one) => heightOf(one) > 0);
    return row && { row, top: this.#placeOf(row) };
  }

  #findReading(): Place | undefined {
    const row = firstVisibleRow(this.#parts.list);
    return row && { row, top: this.#placeOf(row) - this.#parts.list.scrollTop };
  }

  /** The browser does this too, but not where the row that is read, or one around it, changes its own size. */
  #keepReading(): void {
    if (!this.#reading?.row.isConnected) return;
    const { row, top } = this.#reading;
    const move = this.#placeOf(row) - this.#parts.list.scrollTop - top;
    if (Math.abs(move) < 1) return;
    const { list } = this.#parts;
    // A turn of the wheel that still moves the view would go on to where it was heading.
    list.style.overflowY = "hidden";
    this.#scrollTo(list.scrollTop + move);
    requestAnimationFrame(() => {
      list.style.overflowY = "";
    });
  }

  /**
   * Lets the last message of the person, or the day that began since, stand at the top. One that still waits to be
   * read stays below what the agent is writing.
   */
  #updateTopSpace(): void {
    const { list, end } = this.#parts;
    const row = findLastRow(list, (one) => one.matches("[data-request]:not([data-waits]), [data-day]"));
    if (row !== this.#topRow) this.#hasNewTop = true;
    this.#topRow = row;
    if (!row) return this.#setBlank("top", 0);
    const place = this.#placeOf(row);
    const padding = getComputedStyle(list);
    // It stands as far from the top as the first message of all does.
    const start = row.matches("[data-day]")
      ? place + heightOf(row)
      : place - Number.parseFloat(padding.paddingTop);
    const content =
      this.#placeOf(end) + this.#blank.room + this.#blank.notice + Number.parseFloat(padding.paddingBottom);
    return this.#setBlank("top", Math.max(0, start + list.clientHeight - content));
  }

  #setBlank(kind: "top" | "room" | "notice", height: number): void {
    if (Math.abs(height - this.#blank[kind]) < 0.5 && height !== 0) return;
    if (height === this.#blank[kind]) return;
    this.#blank[kind] = height;
    const { top, room, notice } = this.#blank;
    this.#parts.end.style.height = `${top + room + notice}px`;
  }

  /** No blank room waits below what the person has scrolled away from. */
  #shrinkRoom(): void {
    if (this.isSticking || !this.#blank.room) return;
    const { scrollTop, clientHeight, scrollHeight } = this.#parts.list;
    const visible = Math.max(0, scrollTop + clientHeight - (scrollHeight - this.#blank.room));
    if (visible < this.#blank.room - 0.5) this.#setBlank("room", visible);
  }

  /** Keeps the end clear of the notices and questions above the composer. */
  #makeWay(): void {
    const { list, input } = this.#parts;
    const asked = Number.parseFloat(list.dataset["asked"] ?? "") || 0;
    const hasLessAsked = asked < this.#asked;
    this.#asked = asked;
    const covered = coveredHeight(input) - Number.parseFloat(getComputedStyle(list).paddingBottom);
    const notice = Math.max(0, covered, asked);
    const growth = notice - this.#blank.notice;
    if (!growth) return;
    const absorbed = growth > 0 || this.isSticking ? Math.min(this.#blank.room, Math.max(0, growth)) : 0;
    this.#setBlank("room", this.#blank.room - absorbed);
    this.#setBlank("notice", notice);
    this.#updateTopSpace();
    if (this.isSticking && this.#isPositioned) {
      if (hasLessAsked) this.#giveBack();
      else if (growth > absorbed) this.#goDown(true);
    }
    this.note();
  }

  #giveBack(): void {
    const start = this.#blank.room;
    const setLeft = (left: number) => {
      this.#setBlank("room", Math.min(this.#blank.room, start * left));
      this.#updateTopSpace();
    };
    if (prefersReducedMotion()) setLeft(0);
    else this.#eachFrame(giveBackMs, (passed) => setLeft((1 - passed) ** 3));
  }

  /** New content is followed with a motion, the growth of what is there at once. */
  #goDown(withMotion: boolean): void {
    if (this.#isGliding) return;
    if (!withMotion || prefersReducedMotion()) {
      this.#scrollTo(this.#largest());
      return;
    }
    const { list } = this.#parts;
    this.#isGliding = true;
    let last = performance.now();
    const step = (now: number) => {
      const left = this.#largest() - list.scrollTop;
      if (!this.isSticking || left <= 0 || this.#leaving.signal.aborted) {
        this.#isGliding = false;
        return;
      }
      if (!this.#skipsFrame) {
        const part = left < 0.5 ? 1 : 1 - Math.exp(-(now - last) / glideMs);
        // Positions are whole pixels of the screen: a smaller step would never arrive.
        this.#scrollTo(list.scrollTop + Math.min(left, Math.max(1, left * part)));
      }
      this.#skipsFrame = false;
      last = now;
      requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  }

  /** Runs for so long, with the part of the time that has passed. */
  #eachFrame(durationMs: number, run: (passed: number) => void): void {
    const start = performance.now();
    const step = (now: number) => {
      if (this.#leaving.signal.aborted) return;
      const passed = Math.min(1, Math.max(0, now - start) / durationMs);
      run(passed);
      if (passed < 1) requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  }

  #scrollTo(position: number): void {
    const { list } = this.#parts;
    list.scrollTop = position;
    this.#scrollTop = list.scrollTop;
    this.#target = list.scrollTop;
  }

  #largest(): number {
    const { scrollHeight, clientHeight } = this.#parts.list;
    return scrollHeight - clientHeight;
  }

  /** From the top of the content. */
  #placeOf(row: Element): number {
    const { list } = this.#parts;
    return row.getBoundingClientRect().top - list.getBoundingClientRect().top + list.scrollTop;
  }
}

function heightOf(row: Element): number {
  return row.getBoundingClientRect().height;
}
