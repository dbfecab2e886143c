function isFloating(part) { return part && getComputedStyle(part).float != 'none'; }
function hasShare(part) {
  return !part.matches('img') && `${part.computedStyleMap().get('width')}`.includes('%');
}

function hold(part, name, value) { part.style.setProperty(name, value, 'important'); }

function blockOf(part) {
  while (getComputedStyle(part).display == 'inline') part = part.parentElement;
  return part;
}

// What is in the middle has margins without a length.
function sidesOf(element, kind) {
  const shown = getComputedStyle(element);
  return ['Left', 'Right'].map(side => kind + side).map(
      side => kind == 'padding' || element == document.body || /^\d/.test(element.style[side]) ?
        parseFloat(shown[side]) : 0);
}

// The size of the smallest letters.
function sizeOfText(element) {
  return Math.min(...[element, ...element.querySelectorAll('*')].filter(
      ({childNodes}) => [...childNodes].some(({nodeType, data}) => nodeType == Node.TEXT_NODE && data.trim())).map(
      part => parseFloat(getComputedStyle(part).fontSize)));
}

// Old editors write the names of properties in capitals. What has a margin or an indent is found by its name.
function lowerNames() {
  for (const part of document.querySelectorAll('[style]')) {
    const own = part.getAttribute('style');
    const lower = own.replace(/(?<=^|;)\s*[A-Z-]+(?=\s*:)/g, name => name.toLowerCase());
    if (lower != own) part.setAttribute('style', lower);
  }
}

// Some converters tell the indents of paper in a style sheet. Those that have no room here are fitted like any other.
// What lies farther away than the page is wide is meant to be hidden.
function tellIndents() {
  const rules = [...document.querySelectorAll('style:not([data-guard])')].flatMap(
      ({sheet}) => [...sheet?.cssRules ?? []]);
  const changes = [];
  for (const {selectorText, style} of rules) {
    for (const name of ['margin-left', 'margin-right', 'text-indent']) {
      if (!selectorText || !style.getPropertyValue(name)) continue;
      for (const part of document.body.querySelectorAll(selectorText)) {
        const {unit, value} = part.computedStyleMap().get(name);
        const hasRoom = value >= 0 && value < innerWidth / 4;
        if (unit == 'px' && !hasRoom && value > -innerWidth && !part.style.getPropertyValue(name))
          changes.push([part, name, value + 'px']);
      }
    }
  }
  for (const [part, name, value] of changes) part.style.setProperty(name, value);
}

// Where a word processor has placed a picture on paper, it would cover other words here, and beside a signature it
// would break that. Their depths begin with 251658240, or below zero behind the text.
function placePictures() {
  const isPlaced = element => /vglayout|index: ?-?251/.test(element.getAttribute('style'));
  const frames = [...document.body.querySelectorAll('[style]')].filter(
      element => isPlaced(element) || (isPlaced(element.parentElement) && element.style.position == 'absolute'));
  for (const frame of frames) {
    if (!frame.matches('img')) hold(frame, 'width', 'auto');
    hold(frame, 'height', 'auto');
    hold(frame, 'position', 'static');
    hold(frame, 'display', 'block');
    hold(frame, 'margin', 0);
  }
}

// Whether a picture is as wide as the frame in which it stands among what was placed there.
function isGround(picture) {
  const [own, frame] = [picture, picture.offsetParent].map(part => part?.computedStyleMap().get('width'));
  if (!frame || own.unit == 'percent') return !!frame;
  return getComputedStyle(picture).position == 'absolute' ? own.value > 0.9 * frame.value :
    !(own.value < 0.9 * frame.value);
}

// Whether words are whole on their picture at their own size, each on its line and beside the others.
function areWholeOn(picture, parts) {
  const ground = picture.getBoundingClientRect();
  const boxes = parts.map(part => {
    const own = part.style.whiteSpace;
    if (part.computedStyleMap().get('width').value == 'auto') part.style.whiteSpace = 'nowrap';
    const box = part.getBoundingClientRect();
    part.style.whiteSpace = own;
    return box;
  });
  const areApart = (one, other) => one.right < other.left + 2 || other.right < one.left + 2 ||
    one.bottom < other.top + 2 || other.bottom < one.top + 2;
  return boxes.every((box, i) => box.right < ground.right + 2 && box.bottom < ground.bottom + 2 &&
    boxes.slice(i + 1).every(other => areApart(box, other)));
}

// The large words on a poster that have no room there shrink with it, as long as they can be read.
function fitPosters() {
  const largestOfText = 16, leastSize = 7;
  // The picture may have been lower before it came.
  for (const {style, dataset} of document.querySelectorAll('[data-poster]')) {
    style.zoom = '';
    delete dataset.poster;
  }
  for (const picture of [...document.querySelectorAll('img')].filter(isGround)) {
    const poster = picture.offsetParent;
    const parts = [...poster.children].filter(
        part => part != picture && getComputedStyle(part).position == 'absolute');
    const widths = [picture, poster].map(part => part.computedStyleMap().get('width'));
    const scale = picture.offsetWidth / (widths.find(({unit}) => unit == 'px')?.value ?? picture.naturalWidth);
    const hasWords = parts.some(part => part.textContent.trim() && sizeOfText(part) > largestOfText);
    if (!hasWords || !(scale < 1) || poster.clientWidth > picture.offsetWidth + 1) continue;
    const own = poster.style.height;
    hold(poster, 'height', 'auto');
    if (poster.clientHeight > picture.offsetHeight + 20) {
      poster.style.height = own;
      continue;
    }
    hold(picture, 'position', 'static');
    if (areWholeOn(picture, parts)) continue;
    for (const part of parts) {
      hold(part, 'zoom', Math.min(Math.max(scale, leastSize / sizeOfText(part)), 1));
      part.dataset.poster = '';
    }
  }
}

// Cards lie on sheets, and those on coloured grounds, each with a field around it. All of them together leave
// most of the width to the text.
function measureFields() {
  const most = innerWidth / 12, mostOfAll = innerWidth / 10;
  const sums = new Map();
  const wide = [...document.body.querySelectorAll('*')].filter(
      element => element.offsetWidth > innerWidth / 2 && getComputedStyle(element).display != 'inline');
  for (const element of wide) {
    const own = ['margin', 'padding'].map(kind => Math.min(...sidesOf(element, kind), most));
    sums.set(element, Math.max(own[0], 0) + own[1] + (sums.get(element.parentElement) ?? 0));
  }
  for (const element of wide.reverse()) {
    const around = element.parentElement;
    if (sums.has(around)) sums.set(around, Math.max(sums.get(around), sums.get(element)));
  }
  return element => most * Math.min(mostOfAll / (sums.get(element) || 1), 1);
}

// Pages made for paper or for wide windows have broad fields on both sides, and rows, tables and bars that
// would end beyond the edge here, or cover the text. All is measured before anything changes.
function fitBoxes() {
  const withFrame = 'img:is([width],[style*=width]):not([src^="cid:" i],[src="about:blank"],[alt]:not([alt=""]))';
  for (const picture of document.querySelectorAll(withFrame))
    picture.toggleAttribute('data-gone', picture.complete && !picture.naturalWidth);
  const fieldIn = measureFields();
  const narrowColumns = findNarrowColumns();
  const changes = [];
  for (const element of [document.body, ...document.body.querySelectorAll(':not(marquee,marquee *)')]) {
    const shown = getComputedStyle(element), zoom = element.closest('[data-poster]')?.style.zoom ?? 1;
    const isWatermark = shown.pointerEvents == 'none';  // lies over all and takes no clicks
    const box = {
      element, narrowColumns, shown, width: element.computedStyleMap().get('width'),
      isBeyondEdge: !isWatermark && element.getBoundingClientRect().right * zoom > innerWidth,
      change: (name, value, part = element) => changes.push([part, name, value]),
    };
    fitFields(box, fieldIn(element));
    for (const fit of [fitLines, fitPictures, fitRow, fitBlock, fitBar, fitPlace, fitColumns]) fit(box);
  }
  // The fields of a table may have to become narrower still, and its dates stay whole.
  for (const [part, name, value] of changes)
    part.style.setProperty(name, value, /^(padding|white-space)/.test(name) ? '' : 'important');
}

function fitFields({element, shown, isBeyondEdge, change}, field) {
  for (const kind of shown.display == 'inline' ? [] : ['margin', 'padding']) {
    const [left, right] = sidesOf(element, kind);
    const surplus = Math.max(Math.min(left, right) - field, 0), most = innerWidth / 3;
    if (surplus) change(kind + '-left', left - surplus + 'px');
    if (surplus || right > most) change(kind + '-right', Math.min(right - surplus, most) + 'px');
  }
  // Word processors let wide tables begin beyond the margin, and lines end there. In a cell, words would have less
  // room than they need, be it by a hair. A seal stays on the name before which it stands, and frames on each other.
  if (parseFloat(element.style.marginLeft) < 0) change('margin-left', 0);
  const mayEndBeyond = shown.display == 'inline' && !isBeyondEdge, most = element.matches('td *,th *') ? 0 : -1;
  if (parseFloat(element.style.marginRight) < most && !mayEndBeyond) change('margin-right', 0);
}

function fitLines({element, shown, width, change}) {
  // A date at the end of a line touches its title where that needs two.
  if (shown.float == 'right' && width.value == 'auto' && !parseFloat(shown.marginLeft)) change('margin-left', '.5em');
  // Buttons that are written like words would cover those of the next line. Marked sentences are none.
  if (shown.display == 'inline' && parseFloat(shown.paddingTop) > 4 && element.textContent.trim().length < 20)
    change('display', 'inline-block');
  // The few words of a narrow line would stand far apart, above all before an address or a number.
  const isSpread = shown.textAlign == 'justify' && shown.textAlignLast != 'justify';
  if (isSpread && shown.display != 'inline') change('text-align', 'start');
  // So would the last of those that are drawn out to the whole width.
  if (shown.textAlignLast == 'justify' && element.offsetHeight > 2 * parseFloat(shown.lineHeight))
    change('text-align-last', 'center');
  // Many pages give lists no field of their own. Here the edge would cut the number 12 to a 2.
  if (shown.display == 'list-item' && shown.listStylePosition == 'outside' && shown.listStyleType != 'none') {
    const list = getComputedStyle(element.parentElement);
    const room = [shown.marginInlineStart, list.marginInlineStart, list.paddingInlineStart].reduce(
        (sum, side) => sum + parseFloat(side), 0);
    if (room < 1.2 * parseFloat(shown.fontSize)) change('margin-inline-start', '2em');
  }
  // Nothing scrolls sideways, so every line has to end on the page, whatever a style sheet says.
  if (shown.whiteSpace == 'pre') change('white-space', 'pre-wrap');
  if (shown.overflowWrap == 'normal') change('overflow-wrap', 'break-word');
  // Letters may be higher than their line while there is but one. A line without height is for pictures.
  const lineHeight = parseFloat(shown.lineHeight);
  if (lineHeight > 1 && lineHeight < parseFloat(shown.fontSize)) change('line-height', 'normal');
}

// A few points that are drawn out to a line, a bar or a gap. Among the slices of a poster they shrink with those.
function keepPointsDrawnOut(picture, change) {
  if (picture.naturalWidth >= 20) return;
  const scale = picture.closest('[data-slice]')?.dataset.slice ?? 1;
  change('height', picture.style.height || (picture.getAttribute('height') || NaN) * scale + 'px', picture);
  change('object-fit', 'fill', picture);
}

function fitPictures({element, shown, width, change}) {
  const own = element.style;
  // Those that were to be pushed sideways stand below each other.
  if (own.getPropertyPriority('max-width') && parseFloat(own.maxWidth) > 100) {
    change('max-width', '');
    change('flex-wrap', 'wrap');
    for (const part of element.children) change('width', '100%', part);
  }
  // The indent of a first line would push a picture beyond the edge.
  const block = element.matches('img') && shown.position == 'static' && blockOf(element.parentElement);
  if (block && element.getBoundingClientRect().right > block.getBoundingClientRect().right + 1)
    change('text-indent', 0, block);
  // Articles hold their pictures' height as firmly as their width, which shrinks.
  if (element.matches('img') && own.width && own.getPropertyPriority('height')) change('height', 'auto');
  // Logos and signs within a line often tell only their height.
  if (element.matches('img') && width.value == 'auto' && /none|%/.test(shown.maxHeight))
    change('max-height', own.height || element.getAttribute('height') + 'px');
  // As do frames around a picture.
  if (width.unit == 'px' && width.value > element.offsetWidth + 1 && element.querySelector('img') &&
      !element.textContent.trim())
    change('height', 'auto');
  if (element.naturalWidth) keepPointsDrawnOut(element, change);
  // Portraits, say, that fill a round frame.
  const ownWidth = width.unit == 'px' ? width.value : element.offsetWidth;
  if (shown.objectFit == 'cover' && ownWidth < innerWidth / 2) change('height', own.height);
  // The slices of a poster are lower than on their own page, and nothing stands between them.
  if (/^T[ADR]/.test(element.tagName) && element.querySelector('img') && !element.textContent.trim()) {
    change('height', 'auto');
    change('line-height', 0);
  }
  // A drawing without a frame of its own would be cut off instead of shrinking.
  if (element.matches('svg:not(svg svg)') && element.width.baseVal.value > element.clientWidth + 1) {
    const [across, down] = [element.width, element.height].map(side => side.baseVal.value);
    if (!element.hasAttribute('viewBox')) element.setAttribute('viewBox', `0 0 ${across} ${down}`);
    change('height', 'auto');
  }
}

// Beside a long text, a number or a label would give up some of its own width, and another text all of it
// where it takes only what is left. What finds no room side by side stands below each other.
function fitRow({element, shown, narrowColumns, change}) {
  if (!shown.display.endsWith('flex') || element.tagName == 'TR') return;
  const parts = [...element.children].filter(part => part.getClientRects().length);
  const isShort = part => part.textContent.trim().length < 7;
  const isFixed = part => getComputedStyle(part).flexShrink == 0;
  const widthOf = part => part.offsetWidth ?? part.width?.baseVal.value;  // of a drawing
  const labels = element.children.length > 2 ? [] : parts.filter(
      part => isShort(part) && widthOf(part) < innerWidth / 4 && !isFixed(part));
  // Where only the row's room held them apart, long texts have taken it.
  const isSpaced = shown.justifyContent.startsWith('space') || parts.some(({style}) => style.marginLeft == 'auto');
  if (isSpaced && shown.flexWrap == 'nowrap' && shown.columnGap == 'normal') change('column-gap', '.5em');
  // Those of a list are all of the same width then, whatever their texts need. What is to fill the row leaves
  // room for longer texts only, and not for a gap or a title on end.
  const pictures = parts.filter(
      part => part.matches('img') || (part.querySelector('img') && !part.innerText.trim()));
  const texts = parts.filter(part => !pictures.includes(part) && part.innerText?.trim());  // drawings have none
  // Without a height of its own, a portrait would be drawn out to that of the text.
  for (const picture of /normal|stretch/.test(shown.alignItems) ? pictures : []) {
    if (picture.matches('img')) change('align-self', 'flex-start', picture);
  }
  const haveRoom = texts.every(part => isShort(part) || isFixed(part));
  const isFilling = part => hasShare(part) || getComputedStyle(part).flexGrow > 0;
  const areBesideText = texts.length && shown.flexDirection.startsWith('row') && !parts.every(hasShare);
  const smaller = areBesideText ? pictures.filter(part => !haveRoom || !isFilling(part)) : [];
  for (const picture of smaller) {
    change('flex-shrink', 0, picture);
    change('max-width', '40%', picture);
  }
  for (const label of labels) {
    const isText = label.textContent.trim() && !label.querySelector('img');
    change(...isText ? ['min-width', 'max-content'] : ['flex-shrink', 0], label);
  }
  // Values below each other begin at one place, however long they are.
  const [name, value] = texts, hasLength = part => part.computedStyleMap().get('width').unit == 'px';
  const isNamed = areBesideText && value && parts.length == 2 && element.offsetWidth > innerWidth / 2 &&
    isShort(name) && !name.matches('a,button') && !name.querySelector('img') && hasLength(name) && !hasLength(value);
  if (isNamed) {
    change('flex-shrink', 0, name);
    change('max-width', innerWidth * 0.3 + 'px', name);
  }
  // A picture that is only the ground of its part has no width but that.
  const others = smaller.length || isNamed ? [] : [...pictures, ...texts].filter(part => !labels.includes(part));
  if (!others.some(part => narrowColumns.has(part) || (labels.length && isFixed(part)))) return;
  change('flex-wrap', 'wrap');
  if (shown.rowGap == 'normal') change('gap', '.5em');
  for (const part of others) change('flex-basis', 'auto', part);
}

function fitBlock({element, shown, width, change}) {
  // A link or a marked sentence around it has no width of its own to tell.
  const room = () => blockOf(element.parentElement).clientWidth;
  // Some spreadsheets give a table no width but its columns'.
  if (element.tagName == 'TABLE') {
    if (parseFloat(element.style.width) == 0) change('width', 'auto');
    if (shown.display == 'block' && shown.overflowX != 'visible') change('display', 'table');
  }
  // Beside what leaves no room for some words, texts would stand on end.
  const isBesideText = element.matches('img,table') || element.querySelector('img') ||
    element.nextElementSibling?.textContent.trim();
  if (shown.float != 'none' && element.offsetWidth > room() * 0.6 && isBesideText &&
      !isFloating(element.previousElementSibling) && !isFloating(element.nextElementSibling)) {
    if (shown.float == 'right') change('margin-left', 'auto');
    if (width.value == 'auto') change('width', 'fit-content');
    change('float', 'none');
    change('display', shown.display);
    // The text made room for it.
    const text = element.nextElementSibling;
    if (text && parseFloat(getComputedStyle(text).marginLeft) >= element.offsetWidth) change('margin-left', 0, text);
  }
  // Beside its label, a value of a fixed width takes what it needs. A bar that tells its share would be as wide
  // as the number in it.
  const hasBar = [...element.children].some(part => hasShare(part) && part.offsetWidth < element.clientWidth);
  const isCard = (shown.float != 'none' || shown.display == 'inline-block') && width.unit == 'px';
  if (isCard && element.textContent.trim() && width.value > room() && !hasBar) {
    change('width', 'auto');
    // Only the width held it apart from the next.
    if (element.nextElementSibling && !parseFloat(shown.marginRight)) change('margin-right', '.5em');
  }
  const text = element.textContent.trim();
  // Most pages don't count the padding of a label, a button or a number as part of its width. Those that do may
  // have titles on end and round badges of two lines.
  const counted = element.style.boxSizing || getComputedStyle(document.documentElement).boxSizing;
  const line = document.createRange();
  const isBroken = part => {
    if (!part.data) return [...part.childNodes].some(isBroken);
    line.selectNodeContents(part);
    return line.getClientRects().length > 1;
  };
  const isPadded = isCard && counted != 'border-box' && text.length < 7;
  if (isPadded && (isBroken(element) || element.scrollWidth > element.clientWidth)) {
    const [left, right] = sidesOf(element, 'padding');
    change('min-width', width.value + left + right + 'px');
  }
  // The padding leaves room for a number.
  const number = isPadded ? /\d[\d,.]{4}/ : /\d[\d,.%+]/;
  if (isCard && number.test(text) && text.length < 20 && !element.matches('td *')) {
    change('min-width', 'min-content');
    for (const part of [element, ...element.querySelectorAll('*')]) change('overflow-wrap', 'break-word', part);
  }
}

// The bars of a poll, or what frames them.
function isBar(part) {
  return !/[^\s\d.%]/.test(part.textContent) && getComputedStyle(part).backgroundColor != 'rgba(0, 0, 0, 0)' &&
    !part.matches('td,th,input,img') && !part.querySelector('img');
}

// Bars without a frame tell their shares beside the longest of them, which may have less room here.
function fitBars() {
  const kinds = new Map();
  for (const bar of document.body.querySelectorAll('*')) {
    const look = bar.computedStyleMap(), {unit, value} = look.get('width'), kind = `${look.get('height')}`;
    if (unit != 'px' || !isBar(bar) || [bar.parentElement, ...bar.children].some(isBar)) continue;
    if (bar.offsetHeight < 5) continue;  // a mere line
    kinds.set(kind, [...kinds.get(kind) ?? [], {bar, value}]);
  }
  for (const bars of kinds.values()) {
    const widths = bars.map(({value}) => value), longest = Math.max(...widths);
    const room = bars[0].bar.closest('td') ? 80 : innerWidth / 2;
    if (longest <= room || Math.min(...widths) == longest) continue;
    for (const {bar, value} of bars) {
      hold(bar, 'width', value * room / longest + 'px');
      hold(bar, 'min-width', 'min-content');  // of the number in it
      hold(bar, 'overflow-wrap', 'normal');
    }
  }
}

// Within a frame that becomes narrower, a bar keeps the share that it tells.
function fitBar({element, width, change}) {
  if (width.unit != 'px' || !isBar(element) || !isBar(element.parentElement)) return;
  const frame = element.parentElement.computedStyleMap().get('width');
  if (frame.unit == 'px') change('width', 100 * width.value / frame.value + '%');
}

function fitPlace({element, shown, width, isBeyondEdge, change}) {
  // What a style sheet has pushed aside still takes the whole width.
  if (isBeyondEdge && parseFloat(shown.marginLeft) > 0 && !element.closest('td,th'))
    change('max-width', '-webkit-fill-available');
  // What counts its padding apart would end beyond the edge where it fills the page.
  if (shown.boxSizing == 'content-box' && element.offsetWidth > innerWidth / 2)
    change('box-sizing', 'border-box');
  if (shown.position == 'fixed') change('position', 'static');
  // What is moved back by half its width has only half of the line before that.
  if (shown.position == 'absolute' && shown.transform != 'none' && width.value == 'auto')
    change('width', 'max-content');
  if (isBeyondEdge && shown.position == 'relative') change('left', 0);
  if (!isBeyondEdge || shown.position != 'absolute') return;
  // A seal, say, or the ground of a slide.
  const mayCover = part => part.tagName == 'IMG' && (part.offsetWidth < innerWidth / 2 || isGround(part));
  if (mayCover(element)) {
    change('left', 'auto');
    change('right', 0);
    return;
  }
  // What was placed side by side stands below each other.
  for (const part of element.parentElement.children) {
    if (mayCover(part) || getComputedStyle(part).position != 'absolute') continue;
    change('position', 'relative', part);
    change('inset', 0, part);
    change('height', 'auto', part.parentElement);
  }
}

function fitColumns({element, shown, narrowColumns, isBeyondEdge, change}) {
  if (shown.columnCount > 1) change('column-width', '9em');
  const parts = [...element.children];
  // In a row that wraps, each takes what it needs. Others stand in twos, with their gaps.
  const hasNarrowColumns = parts.some(part => narrowColumns.has(part));
  for (const part of hasNarrowColumns ? parts.filter(hasShare) : []) {
    if (getComputedStyle(part).display == 'table-cell') continue;
    if (/(flex|grid)$/.test(shown.display)) change('width', 'auto', part);
    else if (part.offsetWidth < blockOf(element).clientWidth / 2) change('width', '48%', part);
  }
  if (hasNarrowColumns && shown.display == 'table' && element.tagName != 'TABLE') {
    change('display', 'flex');
    change('flex-wrap', 'wrap');
    change('gap', '.5em');
    for (const part of parts) {
      change('flex', '1 1 auto', part);
      change('width', 'auto', part);
    }
  }
  const isTooWide = isBeyondEdge || element.scrollWidth > element.clientWidth + 1;
  if (isTooWide && shown.display.endsWith('flex')) change('flex-wrap', 'wrap');
  if (shown.whiteSpace == 'nowrap' && (isTooWide || element.closest('td,th'))) change('white-space', 'normal');
  if (shown.display.endsWith('grid') && (isTooWide || hasNarrowColumns))
    change('grid-template-columns', 'repeat(auto-fit,minmax(min(100%,8em),1fr))');
}

// A line of fixed height may need several here, which would lie over the next, and nothing scrolls but the
// whole page. Only what is to be hidden is lower than a line, and a square without words is a picture's frame.
function growLines() {
  const isFrame = element => element.offsetWidth == element.offsetHeight && !element.textContent.trim() &&
    getComputedStyle(element).overflowY == 'hidden';
  // Some spreadsheets hold the texts of their cells by the most that they may take.
  const isHeld = ({style, textContent}) => style.height || (style.maxHeight && textContent.trim());
  // The date of a heading may have had to go below its title.
  const mostBelow = element => isHeld(element) ? 0 : [...element.children].some(isFloating) ? 2 : 9;
  const isTooLow = element => element.clientHeight > 9 && !isFrame(element) &&
    element.scrollHeight > element.clientHeight + mostBelow(element);
  for (const element of [...document.body.querySelectorAll(':not(marquee)')].filter(isTooLow)) {
    element.style.minHeight = getComputedStyle(element).height;
    element.style.height = 'auto';
    element.style.maxHeight = 'none';
    // A title and its date, say, which would end beside those of the next line.
    if ([...element.querySelectorAll('*')].some(isFloating)) element.style.contain = 'layout';
  }
}

// What was placed by hand, a seal on the signature above all, may end below the text. Nothing leads there once the
// page has become lower than its view. Some editors leave what was pasted beside the page, where nobody sees it.
function lengthenPage() {
  const ends = [...document.body.querySelectorAll(':not([style*=zoom] *)')].filter(part => {
    const {position, visibility, pointerEvents} = getComputedStyle(part);
    return position == 'absolute' && visibility == 'visible' && pointerEvents != 'none' &&
      part.computedStyleMap().get('bottom').value == 'auto';
  }).map(part => part.getBoundingClientRect()).filter(({right}) => right > 0).map(({bottom}) => bottom);
  const below = Math.max(...ends) - document.documentElement.getBoundingClientRect().bottom;
  const own = parseFloat(getComputedStyle(document.body).paddingBottom);
  if (below > 0) hold(document.body, 'padding-bottom', own + below + 'px');
}
