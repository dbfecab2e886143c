// Fits a text that was written for paper or for wide windows into a narrow page. Runs again when pictures come
// late, which a constant outside the functions would prevent.

// Word processors take bullets and ticks from fonts that few desktops have. Without them they are letters.
function showSigns() {
  const signs = {
    'wingdings': ['JKLlmnoqruvx§¨«²Øàèðûüýþ', '☺😐☹●❍■□❑❒◆❖☒▪□★✧➢→➔⇨✗✓☒☑'],
    'wingdings 2': ['OPQRS£', '✗✓☒☑☒□'],
    'symbol': ['·', '•'],
  };
  for (const element of document.querySelectorAll(':is([style*=wingdings i],[style*=symbol i],[face^=wingdings i])')) {
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode;
      const font = getComputedStyle(text.parentElement).fontFamily.split(',')[0].replaceAll('"', '').toLowerCase();
      if (!signs[font]) continue;
      const [letters, shown] = signs[font].map(each => [...each]);
      text.data = text.data.replace(/[\uf020-\uf0ff]/g, own => String.fromCharCode(own.charCodeAt(0) - 0xf000))
          .replace(/./gu, letter => shown[letters.indexOf(letter)] || letter);
    }
  }
}

// Some editors keep the points of all levels in one list, which would number them in one row.
function numberPoints() {
  const indent = /ql-indent-(\d)/;
  for (const list of document.querySelectorAll('ol')) {
    const points = [...list.children].filter(({dataset}) => (dataset.list ?? 'ordered') == 'ordered');
    if (!points.some(({className}) => indent.test(className))) continue;
    const numbers = [];
    for (const point of points) {
      const level = Number(indent.exec(point.className)?.[1] ?? 0);
      numbers.length = level + 1;
      point.value = numbers[level] = (numbers[level] ?? 0) + 1;
      point.style.listStyleType = ['decimal', 'lower-alpha', 'lower-roman'][level % 3];
    }
  }
}

function isFloating(part) { return part && getComputedStyle(part).float != 'none'; }
function hasShare(part) {
  return !part.matches('img') && `${part.computedStyleMap().get('width')}`.includes('%');
}

function hold(part, name, value) { part.style.setProperty(name, value, 'important'); }

function blockOf(part) {
  while (getComputedStyle(part).display == 'inline') part = part.parentElement;
  return part;
}

// Cards, steps and columns that stand side by side in a wide window would leave their texts room for a few
// letters a line here, and large numbers would go on in the next. Tables keep room for their words themselves.
function findNarrowColumns() {
  const columns = new Set();
  const line = document.createRange();
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode, letters = text.data.replace(/\s/g, '').length;
    line.selectNodeContents(text);
    const lines = line.getClientRects().length;
    if (lines < 2) continue;
    const isBroken = ({0: {length}, index}) => {
      line.setStart(text, index);
      line.setEnd(text, index + length);
      return line.getClientRects().length > 1;
    };
    // Dates in whole sentences may go on in the next line, and long addresses do anywhere.
    const words = letters < 20 ? /[\w.,:%+¥￥$-]{2,}/g : /(?<![!-~])[\w.@]{2,25}(?![!-~])/g;
    const isToBreak = letters >= 20 && getComputedStyle(text.parentElement).wordBreak == 'break-all';
    const isOnEnd = letters <= lines * (letters < 13 ? 2.5 : letters < 100 ? 4 : 8) &&
      (lines > 2 || blockOf(text.parentElement).textContent.trim() == text.data.trim());
    if (!isOnEnd && (isToBreak || ![...text.data.matchAll(words)].some(isBroken))) continue;
    for (let part = text.parentElement; !part.matches('body,td,th,marquee'); part = part.parentElement) {
      const row = part.parentElement, rowStyle = getComputedStyle(row);
      const {display, float} = getComputedStyle(part);
      const isBeside = rowStyle.display.endsWith('grid') ||
        (rowStyle.display.endsWith('flex') && rowStyle.flexDirection.startsWith('row')) ||
        ((float != 'none' || display == 'inline-block') && hasShare(part)) || display == 'table-cell';
      if (!isBeside || row.children.length < 2) continue;
      columns.add(part);
      break;
    }
  }
  return columns;
}

// Some portals and editors write tables as rows of boxes. Where those have no room, a table keeps its columns.
function makeTables() {
  const isCell = part => !part.matches('a,button,input,img,td,th') && part.textContent.trim().length < 25 &&
    [...part.querySelectorAll('*')].every(
        inner => !inner.matches('img') && getComputedStyle(inner).display == 'inline');
  const hasOnlyCells = row => [...row.children].every(isCell) &&
    [...row.childNodes].every(node => node.nodeType != Node.TEXT_NODE || !node.data.trim());
  const isLine = row => {
    const {display, flexDirection} = getComputedStyle(row), parts = [...row.children];
    return parts.length > 2 && hasOnlyCells(row) && (display == 'table-row' ||
      (display == 'flex' && flexDirection == 'row') || parts.every(part => isFloating(part) && hasShare(part)));
  };
  const linesAround = row => {
    const {display, gridTemplateColumns} = getComputedStyle(row), parts = [...row.children];
    const count = gridTemplateColumns.split(' ').length;
    if (display == 'grid' && count > 2 && parts.length % count == 0 && hasOnlyCells(row))
      return parts.filter((_, i) => i % count == 0).map((_, i) => [row, parts.slice(i * count, (i + 1) * count)]);
    const isLike = line => line?.childElementCount == parts.length && isLine(line);
    const lines = [];
    while (isLike(row.previousElementSibling)) row = row.previousElementSibling;
    for (; isLike(row); row = row.nextElementSibling) lines.push([row, [...row.children]]);
    return lines;
  };
  const look = ['background-color', 'border-color', 'border-style', 'border-width', 'color', 'font-size',
                'font-weight', 'padding-bottom', 'padding-top', 'text-align'];
  const turnInto = (name, part) => {
    const made = document.createElement(name), shown = getComputedStyle(part);
    for (const each of look) made.style.setProperty(each, shown.getPropertyValue(each));
    return made;
  };
  for (const row of new Set([...findNarrowColumns()].map(part => part.parentElement))) {
    const lines = row.isConnected ? linesAround(row) : [];
    if (lines.length < 2) continue;
    const table = document.createElement('table');
    table.style.width = '100%';
    lines[0][0].before(table);
    for (const [line, parts] of lines) {
      const made = turnInto('tr', line);
      table.append(made);
      for (const part of parts) {
        const cell = turnInto('td', part);
        cell.append(...part.childNodes);
        made.append(cell);
      }
    }
    for (const [line] of lines) line.remove();
  }
}

// What is in the middle has margins without a length.
function sidesOf(element, kind) {
  const shown = getComputedStyle(element);
  return ['Left', 'Right'].map(side => kind + side).map(
      side => kind == 'padding' || element == document.body || /^\d/.test(element.style[side]) ?
        parseFloat(shown[side]) : 0);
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
// would end beyond the edge here, or cover the text. Some spreadsheets give a table no width but its
// columns', and word processors let wide ones begin beyond the margin.
function fitBoxes() {
  const withFrame = 'img:is([width],[style*=width]):not([src^="cid:" i],[src="about:blank"],[alt])';
  for (const picture of document.querySelectorAll(withFrame))
    picture.toggleAttribute('data-gone', picture.complete && !picture.naturalWidth);
  const fieldIn = measureFields();
  const isWide = document.documentElement.scrollWidth > innerWidth;
  const narrowColumns = findNarrowColumns();
  const changes = [];
  for (const element of [document.body, ...document.body.querySelectorAll(':not(marquee,marquee *)')]) {
    const change = (name, value) => changes.push([element, name, value]);
    const own = element.style;
    const shown = getComputedStyle(element);
    for (const kind of shown.display == 'inline' ? [] : ['margin', 'padding']) {
      const [left, right] = sidesOf(element, kind);
      const field = fieldIn(element), surplus = Math.max(Math.min(left, right) - field, 0);
      if (surplus) change(kind + '-left', left - surplus + 'px');
      const most = innerWidth / 3;
      if (surplus || right > most) change(kind + '-right', Math.min(right - surplus, most) + 'px');
    }
    if (parseFloat(own.marginLeft) < 0) change('margin-left', 0);
    // Buttons that are written like words would cover those of the next line. Marked sentences are none.
    if (shown.display == 'inline' && parseFloat(shown.paddingTop) > 4 && element.textContent.trim().length < 20)
      change('display', 'inline-block');
    // The few words of a narrow line would stand far apart, above all before an address or a number.
    const isSpread = shown.textAlign == 'justify' && shown.textAlignLast != 'justify';
    if (isSpread && shown.display != 'inline') change('text-align', 'start');
    // Pictures that were to be pushed sideways stand below each other.
    if (own.getPropertyPriority('max-width') && parseFloat(own.maxWidth) > 100) {
      change('max-width', '');
      change('flex-wrap', 'wrap');
      for (const part of element.children) changes.push([part, 'width', '100%']);
    }
    // Many pages give lists no field of their own. Here the edge would cut the number 12 to a 2.
    if (shown.display == 'list-item' && shown.listStylePosition == 'outside' && shown.listStyleType != 'none') {
      const list = getComputedStyle(element.parentElement);
      const room = [shown.marginInlineStart, list.marginInlineStart, list.paddingInlineStart].reduce(
          (sum, side) => sum + parseFloat(side), 0);
      if (room < 1.2 * parseFloat(shown.fontSize)) change('margin-inline-start', '2em');
    }
    if (shown.position == 'fixed') change('position', 'static');
    if (element.tagName == 'TABLE') {
      if (parseFloat(own.width) == 0) change('width', 'auto');
      if (shown.display == 'block' && shown.overflowX != 'visible') change('display', 'table');
    }
    // Letters may be higher than their line while there is but one. A line without height is for pictures.
    const lineHeight = parseFloat(shown.lineHeight);
    if (lineHeight > 1 && lineHeight < parseFloat(shown.fontSize)) change('line-height', 'normal');
    // Articles hold their pictures' height as firmly as their width, which shrinks.
    if (element.matches('img') && own.width && own.getPropertyPriority('height')) change('height', 'auto');
    // As do frames around a picture.
    const {unit, value} = element.computedStyleMap().get('width');
    if (unit == 'px' && value > element.offsetWidth + 1 && element.querySelector('img') &&
        !element.textContent.trim())
      change('height', 'auto');
    // One point that is drawn out to a line or a gap.
    if (element.naturalWidth == 1 && element.height) {
      change('height', element.getAttribute('height') + 'px');
      change('object-fit', 'fill');
    }
    // Portraits, say, that fill a round frame.
    if (shown.objectFit == 'cover' && element.offsetWidth < innerWidth / 2) change('height', own.height);
    // The slices of a poster are lower than on their own page, and nothing stands between them.
    if (/^T[ADR]/.test(element.tagName) && element.querySelector('img') && !element.textContent.trim()) {
      change('height', 'auto');
      change('line-height', 0);
    }
    // A drawing without a frame of its own would be cut off instead of shrinking.
    if (element.matches('svg:not(svg svg)') && element.width.baseVal.value > element.clientWidth + 1) {
      const [width, height] = [element.width, element.height].map(side => side.baseVal.value);
      if (!element.hasAttribute('viewBox')) element.setAttribute('viewBox', `0 0 ${width} ${height}`);
      change('height', 'auto');
    }
    // Beside a long text, a number or a label would give up some of its own width, and another text all of it
    // where it takes only what is left. What finds no room side by side stands below each other.
    if (shown.display.endsWith('flex')) {
      const parts = [...element.children].filter(part => part.getClientRects().length);
      const isShort = part => part.textContent.trim().length < 7;
      const isFixed = part => getComputedStyle(part).flexShrink == 0;
      const widthOf = part => part.offsetWidth ?? part.width?.baseVal.value;  // of a drawing
      const labels = element.children.length > 2 ? [] : parts.filter(
          part => isShort(part) && widthOf(part) < innerWidth / 4 && !isFixed(part));
      // Where only the row's room held them apart, long texts have taken it.
      const isSpaced = shown.justifyContent.startsWith('space') ||
        parts.some(({style}) => style.marginLeft == 'auto');
      if (isSpaced && shown.flexWrap == 'nowrap' && shown.columnGap == 'normal') change('column-gap', '.5em');
      // Those of a list are all of the same width then, whatever their texts need. What is to fill the row leaves
      // room for longer texts only, and not for a gap or a title on end.
      const pictures = parts.filter(
          part => part.matches('img') || (part.querySelector('img') && !part.innerText.trim()));
      const texts = parts.filter(part => !pictures.includes(part) && part.innerText?.trim());  // drawings have none
      const haveRoom = texts.every(part => isShort(part) || isFixed(part));
      const isFilling = part => hasShare(part) || getComputedStyle(part).flexGrow > 0;
      const areBesideText = texts.length && shown.flexDirection.startsWith('row') && !parts.every(hasShare);
      const smaller = areBesideText ? pictures.filter(part => !haveRoom || !isFilling(part)) : [];
      for (const picture of smaller) changes.push([picture, 'flex-shrink', 0], [picture, 'max-width', '40%']);
      for (const label of labels) {
        const isText = label.textContent.trim() && !label.querySelector('img');
        changes.push(isText ? [label, 'min-width', 'max-content'] : [label, 'flex-shrink', 0]);
      }
      // Values below each other begin at one place, however long they are.
      const [name, value] = texts, hasLength = part => part.computedStyleMap().get('width').unit == 'px';
      const isNamed = areBesideText && value && parts.length == 2 && element.offsetWidth > innerWidth / 2 &&
        isShort(name) && !name.matches('a,button') && !name.querySelector('img') && hasLength(name) &&
        !hasLength(value);
      if (isNamed) changes.push([name, 'flex-shrink', 0], [name, 'max-width', innerWidth * 0.3 + 'px']);
      const others = smaller.length || isNamed ? [] : parts.filter(part => !labels.includes(part));
      if (others.some(part => narrowColumns.has(part) || (labels.length && isFixed(part)))) {
        change('flex-wrap', 'wrap');
        if (shown.rowGap == 'normal') change('gap', '.5em');
        for (const part of others) changes.push([part, 'flex-basis', 'auto']);
      }
    }
    // Beside pictures and tables that leave no room for some words, texts would stand on end.
    if (shown.float != 'none' && element.offsetWidth > element.parentElement.clientWidth * 0.6 &&
        (element.matches('img,table') || element.querySelector('img')) &&
        !isFloating(element.previousElementSibling) && !isFloating(element.nextElementSibling)) {
      change('float', 'none');
      change('display', shown.display);
      // The text made room for it.
      const text = element.nextElementSibling;
      if (text && parseFloat(getComputedStyle(text).marginLeft) >= element.offsetWidth)
        changes.push([text, 'margin-left', 0]);
    }
    // Beside its label, a value of a fixed width takes what it needs.
    if ((shown.float != 'none' || shown.display == 'inline-block') && element.textContent.trim() &&
        unit == 'px' && value > element.parentElement.clientWidth)
      change('width', 'auto');
    // What is moved back by half its width has only half of the line before that.
    if (shown.position == 'absolute' && shown.transform != 'none') change('width', 'max-content');
    const isBeyondEdge = isWide && element.getBoundingClientRect().right > innerWidth;
    if (isBeyondEdge && shown.position == 'relative') change('left', 0);
    // A seal, say.
    if (isBeyondEdge && shown.position == 'absolute' && element.tagName == 'IMG') {
      change('left', 'auto');
      change('right', 0);
    }
    // Texts that were placed side by side stand below each other.
    if (isBeyondEdge && shown.position == 'absolute' && element.tagName != 'IMG') {
      for (const part of element.parentElement.children) {
        if (part.tagName == 'IMG' || getComputedStyle(part).position != 'absolute') continue;
        changes.push([part, 'position', 'relative'], [part, 'inset', 0], [part.parentElement, 'height', 'auto']);
      }
    }
    // In a row that wraps, each takes what it needs. Others stand in twos, with their gaps.
    const hasNarrowColumns = [...element.children].some(part => narrowColumns.has(part));
    for (const part of hasNarrowColumns ? [...element.children].filter(hasShare) : []) {
      if (getComputedStyle(part).display == 'table-cell') continue;
      if (/(flex|grid)$/.test(shown.display)) changes.push([part, 'width', 'auto']);
      else if (part.offsetWidth < element.clientWidth / 2) changes.push([part, 'width', '48%']);
    }
    if (hasNarrowColumns && shown.display == 'table' && element.tagName != 'TABLE') {
      changes.push([element, 'display', 'flex'], [element, 'flex-wrap', 'wrap'], [element, 'gap', '.5em']);
      for (const part of element.children) changes.push([part, 'flex', '1 1 auto'], [part, 'width', 'auto']);
    }
    const isTooWide = isBeyondEdge || element.scrollWidth > element.clientWidth + 1;
    if (isTooWide && shown.display.endsWith('flex')) change('flex-wrap', 'wrap');
    if (isTooWide && shown.whiteSpace == 'nowrap') change('white-space', 'normal');
    if (shown.display.endsWith('grid') && (isTooWide || hasNarrowColumns))
      change('grid-template-columns', 'repeat(auto-fit,minmax(min(100%,8em),1fr))');
  }
  // The fields of a table may have to become narrower still.
  for (const [element, name, value] of changes)
    element.style.setProperty(name, value, name.startsWith('padding') ? '' : 'important');
}

// What still finds no room for its words beside others takes the whole width, and what was placed where
// nothing stood in a wide window, as a mark in the corner, stands before the text that it would cover.
function clearTexts() {
  const line = document.createRange();
  // A range over the part itself would give the boxes around its texts, too, which always touch.
  const linesIn = part => {
    const texts = document.createTreeWalker(part, NodeFilter.SHOW_TEXT), lines = [];
    while (texts.nextNode()) {
      line.selectNodeContents(texts.currentNode);
      lines.push(...line.getClientRects());
    }
    return lines;
  };
  const isTouching = part => {
    const next = part.nextElementSibling;
    if (!next || !hasShare(part) || /[:：]\s*$/.test(part.textContent) || !part.textContent.trim()) return false;
    // A value that had to go below its label has no room there, either.
    const {firstElementChild: label, lastElementChild: value} = part;
    const isRow = rows.includes(part) && label != value;
    if (isRow && value.offsetTop > label.offsetTop + label.offsetHeight - 5) return true;
    const [own, others] = [part, next].map(linesIn);
    return own.some(({right, top, bottom}) => others.some(
        other => Math.abs(other.left - right) < 9 && other.top < bottom - 5 && other.bottom > top + 5));
  };
  const rows = [...document.body.querySelectorAll('*')].filter(row => {
    const {display, flexDirection} = getComputedStyle(row);
    return display == 'flex' && flexDirection == 'row';
  });
  for (const row of rows.filter(({scrollWidth, clientWidth}) => scrollWidth > clientWidth + 1))
    hold(row, 'flex-wrap', 'wrap');
  const touching = rows.flatMap(row => [...row.children].some(isTouching) ? [...row.children] : []);
  for (const part of [...findNarrowColumns(), ...touching]) {
    if (getComputedStyle(part).display == 'table-cell') continue;
    hold(part, 'flex', '1 0 100%');
    hold(part, 'grid-column', '1/-1');
    hold(part, 'width', '100%');
    hold(part.parentElement, 'flex-wrap', 'wrap');
  }
  const covers = element => {
    const own = element.getBoundingClientRect();
    const texts = document.createTreeWalker(element.parentElement, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode;
      if (!text.data.trim() || element.contains(text)) continue;
      line.selectNodeContents(text);
      const isCovered = ({left, right, top, bottom}) => Math.min(right, own.right) - Math.max(left, own.left) > 2 &&
        Math.min(bottom, own.bottom) - Math.max(top, own.top) > 5;
      if ([...line.getClientRects()].some(isCovered)) return true;
    }
    return false;
  };
  for (const element of document.body.querySelectorAll('*')) {
    const {position, opacity, transform} = getComputedStyle(element);
    if (position != 'absolute' || opacity < 1 || transform != 'none' || !element.innerText?.trim()) continue;
    if (!covers(element)) continue;
    hold(element, 'position', 'relative');
    hold(element, 'inset', 0);
    hold(element, 'display', 'inline-block');
  }
}

// Of the letters that head a sheet of paper, few fit on a line here: the sender's name would fill the screen.
// Whole texts in letters for weak eyes are smaller than that, and stay as they are.
function fitHeadings() {
  const largestOfText = 32, leastOfHeading = 24;
  const blocks = new Map();
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const part = texts.currentNode.parentElement;
    if (!texts.currentNode.data.trim() || part.closest('td,th,marquee,svg,style')) continue;
    const block = blockOf(part);
    if (!blocks.has(block)) blocks.set(block, []);
    blocks.get(block).push(part);
  }
  const line = document.createRange();
  for (const [block, parts] of blocks) {
    const letters = parts.map(part => {
      const {fontSize, letterSpacing} = getComputedStyle(part);
      return {part, size: parseFloat(fontSize), gap: parseFloat(letterSpacing) || 0};
    });
    if (letters.some(({size}) => size < largestOfText)) continue;
    const {paddingLeft, paddingRight} = getComputedStyle(block);
    const room = block.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
    const own = [block.style.whiteSpace, block.style.getPropertyPriority('white-space')];
    block.style.setProperty('white-space', 'nowrap', 'important');
    line.selectNodeContents(block);
    const {width} = line.getBoundingClientRect();
    block.style.setProperty('white-space', ...own);
    if (width <= room + 1) continue;
    block.style.setProperty('line-height', 'normal', 'important');
    for (const {part, size, gap} of letters) {
      const fitting = Math.max(Math.floor(size * room / width), leastOfHeading);
      part.style.setProperty('font-size', fitting + 'px', 'important');
      part.style.setProperty('letter-spacing', gap * fitting / size + 'px', 'important');
      part.style.setProperty('line-height', 'normal', 'important');
    }
  }
}

// Paper has room for signatures that begin far to the right. Here they begin where they still fit on a line,
// and longer texts after a third, but for those that make room for the label beside them.
function fitIndents() {
  const page = document.body.getBoundingClientRect();
  const most = Math.floor(page.width / 3);
  const indents = [...document.querySelectorAll('[style*=margin],[style*=padding],[style*=indent]')].flatMap(
      element => ['marginLeft', 'paddingLeft', 'textIndent'].filter(side => /^\d.*[a-z]$/.test(element.style[side]))
          .map(side => ({element, side, width: parseFloat(getComputedStyle(element)[side])}))).filter(
      ({element, width}) => width > most && !isFloating(element.previousElementSibling) &&
        ![...element.children].some(part => getComputedStyle(part).position == 'absolute'));
  for (const {element, side} of indents) element.style[side] = 0;
  const line = document.createRange();
  for (const indent of indents) {
    line.selectNodeContents(indent.element);
    indent.room = indent.element.getBoundingClientRect().right - line.getBoundingClientRect().right - 1;
  }
  for (const {element, side, width, room} of indents) {
    const isHanging = parseFloat(element.style.textIndent) < 0;
    element.style[side] = Math.min(width, room > 20 && !isHanging ? room : most) + 'px';
  }
  // The words before a colon often hang to the left of what follows, by more than there is room for here.
  const hanging = [...document.querySelectorAll('[style*=indent]')].map(element => {
    const {textIndent, paddingLeft} = getComputedStyle(element);
    const left = element.getBoundingClientRect().left + parseFloat(paddingLeft);
    return {element, indent: parseFloat(textIndent), least: Math.min(page.left - left, 0)};
  }).filter(({indent, least}) => indent < least);
  for (const {element, least} of hanging) element.style.textIndent = least + 'px';
  // Official letters end some letters before the right edge, as far as their signature still fits on a line.
  for (const element of document.querySelectorAll('[style*=margin]')) {
    const {marginRight, textAlign} = getComputedStyle(element), own = element.style.marginRight;
    if (!textAlign.endsWith('right') || parseFloat(marginRight) < 1) continue;
    const {height} = element.getBoundingClientRect();
    element.style.marginRight = 0;
    const {left, height: least} = element.getBoundingClientRect();
    line.selectNodeContents(element);
    const room = line.getBoundingClientRect().left - left - 1;
    element.style.marginRight = least < height ? Math.max(room, 0) + 'px' : own;
  }
  // Many are moved there by blanks, where those are kept also by ordinary ones.
  const widthOf = (text, from, to) => {
    line.setStart(text, from);
    line.setEnd(text, to);
    return [...line.getClientRects()].reduce((sum, box) => sum + box.width, 0);
  };
  const surplus = new Map();
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode;
    const blanks = text.length - text.data.trimStart().length;
    const areKept = getComputedStyle(text.parentElement).whiteSpace.startsWith('pre');
    const gaps = areKept ? /\s{9}/ : /[\xa0\u3000]\s{8}/;
    const isMoved = blanks < text.length && gaps.test(text.data.slice(0, blanks));
    if (!isMoved || text.parentElement.closest('td,th,u')) continue;
    const gap = widthOf(text, 0, blanks);
    const room = page.right - 2 - line.getBoundingClientRect().left - widthOf(text, blanks, text.length);
    if (room > 0 && room < gap) surplus.set(text, Math.ceil(blanks * (1 - room / gap)));
  }
  for (const [text, count] of surplus) text.data = text.data.slice(count);
}

// A table's titles and notes stand across it. Spreadsheets end with a line that nobody sees.
function isAcross({cells}) { return cells.length == 1 && cells[0].colSpan > 1; }
function linesOf(table) {
  return [...table.rows].filter(row => row.getClientRects().length && !isAcross(row));
}

// Each column becomes a row.
function turnTable(table) {
  const lines = linesOf(table);
  // What a cell has from its line goes with that.
  const look = ['background-color', 'border-color', 'border-style', 'border-width', 'color', 'font-size',
                'font-weight', 'text-align'];
  const cells = lines.flatMap((line, column) => [...line.cells].map(cell => {
    const own = getComputedStyle(cell), styles = look.map(name => [name, own.getPropertyValue(name)]);
    if (own.backgroundColor == 'rgba(0, 0, 0, 0)') styles[0][1] = getComputedStyle(line).backgroundColor;
    return {cell, column, styles};
  }));
  const rows = [], isTaken = lines.map(() => []);
  for (const {cell, column, styles} of cells) {
    const {colSpan, rowSpan} = cell;
    let place = 0;
    while (isTaken[column][place]) ++place;
    for (const taken of isTaken.slice(column, column + rowSpan)) {
      for (let i = 0; i < colSpan; ++i) taken[place + i] = true;
    }
    while (rows.length < place + colSpan) rows.push(document.createElement('tr'));
    rows[place].append(cell);
    [cell.colSpan, cell.rowSpan] = [rowSpan, colSpan];
    for (const style of styles) cell.style.setProperty(...style);
  }
  lines[0].before(...rows);
  for (const part of [...lines, ...table.querySelectorAll('colgroup,col')]) part.remove();
  for (const {cells: [cell]} of [...table.rows].filter(isAcross)) cell.colSpan = lines.length;
}

// Newsletters stand in tables of a single column, which would grow, and then shrink, with the widest table in
// them.
function holdColumns() {
  for (const table of document.querySelectorAll('table')) {
    const isColumn = table.querySelector('table') && [...table.rows].every(({cells}) => cells.length < 2);
    const {paddingLeft, paddingRight} = getComputedStyle(table.parentElement);
    const room = table.parentElement.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
    if (!isColumn || table.offsetWidth < room - 1) continue;
    table.dataset.column = '';
    table.style.zoom = '';
    hold(table, 'table-layout', 'fixed');
    if (!hasShare(table)) hold(table, 'width', '100%');
    for (const part of [...table.rows].flatMap(({cells}) => [...cells])) hold(part, 'width', 'auto');
    for (const part of table.querySelectorAll(':scope > colgroup, :scope > col')) part.remove();
  }
}

// Nothing leads to columns beyond the edge. A table that would reach there gets fields of its cells' width,
// then it may break addresses, then it shrinks until names stay whole and longer texts have room for some
// words. Only when that isn't enough it breaks names, and dates and numbers last. Pictures take any width, so
// that some has to be kept for them.
function fitScreen() {
  const addRule = text => {
    const rule = document.createElement('style');
    rule.dataset.guard = '';
    rule.textContent = text;
    document.head.append(rule);
    return rule;
  };
  const page = document.body.getBoundingClientRect();
  const tables = [...document.querySelectorAll('table:not([data-column],table:not([data-column]) table)')];
  // The words of a table that ran over the edge of its coloured card could be unreadable there, and many editors
  // give tables a frame that cuts off what it has no room for.
  const cardOf = table => {
    const around = [];
    for (let part = table.parentElement; part != document.body; part = part.parentElement) around.unshift(part);
    let card, behind = 'rgb(255, 255, 255)';
    for (const part of around) {
      const {backgroundColor, backgroundImage, borderRightWidth, overflowX} = getComputedStyle(part);
      const color = backgroundColor == 'rgba(0, 0, 0, 0)' ? behind : backgroundColor;
      const isFrame = backgroundImage != 'none' || parseFloat(borderRightWidth) || overflowX != 'visible';
      if (color != behind || isFrame) card = part;
      behind = color;
    }
    return card;
  };
  const cards = new Map(tables.map(table => [table, cardOf(table)]));
  const roomIn = card => {
    if (!card) return page;
    const {left, right} = card.getBoundingClientRect(), shown = getComputedStyle(card);
    const fieldOf = side => parseFloat(shown['padding' + side]) + parseFloat(shown[`border${side}Width`]);
    return {left: Math.max(left + fieldOf('Left'), page.left), right: Math.min(right - fieldOf('Right'), page.right)};
  };
  // Arabic and Uyghur pages begin at the right.
  const roomFor = table => {
    const {left, right} = table.getBoundingClientRect(), zoom = table.style.zoom || 1;
    const room = roomIn(cards.get(table));
    const isFromRight = getComputedStyle(table.parentElement).direction == 'rtl';
    return isFromRight ? right * zoom - room.left : room.right - left * zoom;
  };
  const tooWide = () => tables.filter(
      table => table.getBoundingClientRect().width * (table.style.zoom || 1) > roomFor(table) + 1);
  const cellsTooWide = () => tooWide().flatMap(table => [...table.querySelectorAll('td,th,td *,th *')]);
  addRule('td,th,td *,th *{overflow-wrap:break-word}');
  // In a column beside another, a table would lie over that.
  addRule('[data-alone]{display:block!important;float:none!important;flex:none!important;' +
          'width:100%!important}');
  for (const table of tables) {
    const narrow = Math.min(table.offsetWidth + 40, page.width * 0.7);
    for (let part = table.parentElement; part != document.body; part = part.parentElement) {
      const {display, float} = getComputedStyle(part), row = part.parentElement;
      const isColumn = getComputedStyle(row).display.endsWith('flex') ||
        (part.style.width && (display == 'inline-block' || float != 'none'));
      if (!isColumn || row.children.length < 2 || part.offsetWidth > narrow) continue;
      part.dataset.alone = '';
      row.style.flexWrap = 'wrap';
    }
  }
  const roomForPictures = addRule('td img{max-width:5em!important}');
  if (tooWide().length) {
    const fields = 'td :is(textarea,select,input:not([type=radio],[type=checkbox],[type=submit],[type=reset]))';
    const widths = [...document.querySelectorAll(fields)].map(field => [field, Math.min(field.offsetWidth, 80)]);
    addRule(fields + '{width:100%!important}');
    for (const [field, width] of widths) field.style.setProperty('min-width', width + 'px', 'important');
  }
  // No cell becomes narrower than what has a width in it. Labels keep theirs.
  const held = cellsTooWide().filter(element => {
    const {unit, value} = element.computedStyleMap().get('width');
    return unit == 'px' && value > 80 && !element.matches('td,th,img,video,svg,svg *,input,select,textarea');
  });
  for (const element of held) element.style.setProperty('width', 'auto', 'important');
  const breakWords = long => {
    const isLong = ({dataset, childNodes}) => dataset.words == 'times' ||
      [...childNodes].some(({nodeType, data}) => nodeType == Node.TEXT_NODE && long.test(data));
    const broken = cellsTooWide().filter(isLong);
    for (const table of broken.length ? tooWide() : []) table.style.zoom = 1;
    for (const element of broken) {
      if (element.dataset.words == 'times') delete element.dataset.words;
      else element.style.overflowWrap = 'anywhere';
    }
  };
  breakWords(/(?<![!-~])(?![\w-]{17,20}(?![!-~]))[!-~]{17}/);
  const sizeOfText = table => Math.min(...[...table.querySelectorAll('td,th,td *,th *')].filter(
      element => [...element.childNodes].some(node => node.nodeType == Node.TEXT_NODE && node.data.trim())).map(
      element => parseFloat(getComputedStyle(element).fontSize)));
  // Thin lines stay as thick as they are, hence the point to spare. Large letters can be read for longer.
  const shrink = least => {
    const frames = tooWide().map(table => [
      table, roomFor(table) - 1, table.getBoundingClientRect().width, Math.max(sizeOfText(table) / 13, 1)]);
    for (const [table, room, width, size] of frames) table.style.zoom = Math.max(room / width, least / size);
  };
  const headingsOf = table => [...table.rows].find(({cells}) => cells.length > 1) ?? table;
  // Forms have labels beside their values there, in a colour of their own.
  const isOfForm = line => {
    const [label, value, next] = [...line.children].map(cell => getComputedStyle(cell).backgroundColor);
    return label != value && label == next;
  };
  const headings = new Set([...document.querySelectorAll('table')].filter(({rows}) => rows.length > 1).map(
      headingsOf).filter(line => !isOfForm(line)).flatMap(line => [...line.children]));
  // Word processors tell the size of letters within the cell.
  const sizeIn = cell => {
    const letters = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT, ({data}) => data.trim() ? 1 : 3);
    return getComputedStyle(letters.nextNode()?.parentElement ?? cell).fontSize;
  };
  // The names below each other in a cell are no long text. Above short numbers, headings stand in several lines.
  const texts = [...document.querySelectorAll('td,th')].map(cell => [cell, cell.innerText.trim(), sizeIn(cell)]);
  const noteWords = ([cell, text, size]) => {
    cell.style.setProperty('--letter', size);
    const isHeading = cell.matches('th') || headings.has(cell);
    cell.dataset.words = /^(?!.{21})\W?[A-Z\d]+(-[A-Z\d]+)+\W?$/.test(text) ? 'date' :
      /^\d+( ?[-–—~～:：至]+ ?\d+)+$/.test(text) ? 'times' : /.{13}/u.test(text) ? 'some' :
      isHeading && /[^\s\p{P}!-~]{5}/u.test(text) ? 'few' : /[^\s\p{P}!-~]{7}/u.test(text) ? 'some' : 'whole';
  };
  texts.forEach(noteWords);
  addRule('[data-words=whole]{word-break:keep-all!important}' +
          '[data-words=some]{min-width:calc(7*var(--letter))!important}' +
          '[data-words=few]{min-width:calc(3.6*var(--letter))!important}' +
          ':is(td,th):is([data-words=date],[data-words=times]){white-space:nowrap!important}');
  addRule('[data-dense] :is(td,th,td *,th *){letter-spacing:normal!important}' +
          '[data-dense] :is(td,th){padding-left:3px!important;padding-right:3px!important}' +
          '[data-dense=most] :is(td,th){padding-left:1px!important;padding-right:1px!important}');
  const narrowFields = how => {
    for (const table of tooWide()) {
      table.style.zoom = 1;
      for (let part = table; part; part = part.parentElement.closest('table')) part.dataset.dense = how;
    }
  };
  shrink(0.8);
  // The margins that word processors give to every cell take up to a third of the width, and some editors put
  // gaps between all letters.
  narrowFields('');
  shrink(0.8);
  // Numbers of people, accounts and contracts, and hours from and to, are read more easily in somewhat smaller
  // letters than in two lines.
  breakWords(/(?<![!-~])[\w-]{17,20}(?![!-~])/);
  shrink(0.6);
  // A pay slip is one long line of amounts, and a roster has a column for each day. Fields that were moved
  // could lose their form.
  const isLong = table => {
    const lines = linesOf(table), {length} = lines;
    return table.offsetWidth > page.width && !table.querySelector('table,button,input,select,textarea') &&
      length > 1 && lines.some(({cells}) => cells.length > 1.5 * length);
  };
  const turnLongOnes = () => {
    for (const table of tooWide()) {
      const long = [table, ...table.querySelectorAll('table')].filter(isLong);
      if (!long.length) continue;
      table.style.zoom = 1;
      delete table.dataset.dense;
      long.forEach(turnTable);
      texts.filter(([cell]) => long.includes(cell.closest('table'))).forEach(noteWords);
    }
    shrink(0.6);
  };
  // Headings break first: in one more line they are still read at a glance, unlike a list of names on end.
  for (const isLast of [false, true]) {
    if (isLast) turnLongOnes();
    for (const table of tooWide()) {
      table.style.zoom = 1;
      // The first line of a table that only lays out the page holds all of it.
      const inner = [table, ...table.querySelectorAll('table')].filter(part => !part.querySelector('table'));
      for (const breaking of isLast ? [table] : inner.map(headingsOf)) {
        for (const cell of breaking.querySelectorAll('[data-words=whole],[data-words=few]')) delete cell.dataset.words;
      }
    }
    shrink(isLast ? 0.55 : 0.5);
  }
  // Small amounts are read more easily than ones that go on in the next line.
  narrowFields('most');
  shrink(0.47);
  for (const element of cellsTooWide()) {
    element.style.overflowWrap = 'anywhere';
    delete element.dataset.words;
  }
  const rooms = [...document.querySelectorAll('td img')].map(image => [image.closest('td'), image.offsetWidth]);
  for (const [cell, width] of rooms) {
    if (cell.dataset.words != 'some') cell.style.setProperty('min-width', width + 'px', 'important');
  }
  roomForPictures.remove();
  shrink(0.55);
  // The days of a month are more columns than have room then. Who can't read them makes the window larger.
  narrowFields('most');
  shrink(0);
  // Office systems show what was filled in as fields, which nobody could scroll to read the rest.
  for (const field of document.querySelectorAll('input:is([readonly],[disabled])')) {
    if (field.type != 'text' || field.scrollWidth <= field.clientWidth) continue;
    const text = document.createElement('textarea');
    for (const attribute of field.attributes) text.setAttributeNode(attribute.cloneNode());
    text.textContent = field.value;
    text.rows = 1;
    field.replaceWith(text);
  }
  // The links within a picture shrink with it.
  for (const picture of document.querySelectorAll('img[usemap]')) {
    const scale = picture.clientWidth / (picture.getAttribute('width') || picture.naturalWidth);
    if (!(scale < 1)) continue;
    for (const area of document.querySelectorAll(`map[name="${CSS.escape(picture.useMap.slice(1))}"] area`)) {
      area.dataset.coords ??= area.coords;
      area.coords = area.dataset.coords.split(',').map(place => place * scale).join();
    }
  }
  // A line of fixed height may need several here, which would lie over the next, and nothing scrolls but the
  // whole page. Only what is to be hidden is lower than a line, and a square without words is a picture's frame.
  const isFrame = element => element.offsetWidth == element.offsetHeight && !element.textContent.trim() &&
    getComputedStyle(element).overflowY == 'hidden';
  const isTooLow = element => element.clientHeight > 9 && !isFrame(element) &&
    element.scrollHeight > element.clientHeight + (element.style.height ? 0 : 9);
  for (const element of [...document.body.querySelectorAll(':not(marquee)')].filter(isTooLow)) {
    element.style.minHeight = element.style.height || element.offsetHeight + 'px';
    element.style.height = 'auto';
    element.style.maxHeight = 'none';
    // A title and its date, say, which would end beside those of the next line.
    if ([...element.querySelectorAll('*')].some(isFloating)) element.style.contain = 'layout';
  }
}

// Buttons in several lines would grow together, and a label that stands above its value would begin anywhere.
function alignLines() {
  const changes = [];
  for (const row of [document.body, ...document.body.querySelectorAll(':not(table,tbody,tr,marquee *)')]) {
    const isFlex = getComputedStyle(row).display.endsWith('flex');
    const parts = [...row.children].map(
        part => ({part, shown: getComputedStyle(part), box: part.getBoundingClientRect()})).filter(
        ({box, shown}) => box.width && shown.position != 'absolute');
    if (parts.length < 2) continue;
    const isInRow = ({shown}) => isFlex || shown.float != 'none' || shown.display == 'inline-block';
    const {right} = row.getBoundingClientRect();
    parts.forEach((each, i) => {
      const {part, shown, box} = each;
      const isApart = other => !other || other.box.top >= box.bottom - 1 || other.box.bottom <= box.top + 1;
      if (isInRow(each) && /right|end/.test(shown.textAlign) && box.right < right - 20 &&
          isApart(parts[i - 1]) && isApart(parts[i + 1]))
        changes.push([part, 'text-align', 'start']);
    });
    const hasGround = ({shown}) => shown.backgroundColor != 'rgba(0, 0, 0, 0)' || parseFloat(shown.borderTopWidth);
    const buttons = parts.filter(
        each => isInRow(each) && hasGround(each) && (each.part.textContent.trim() || each.part.value));
    // The days of a calendar touch each other on all sides.
    const hasGap = ({part, shown}) => parseFloat(shown.marginLeft) + parseFloat(shown.marginRight) > 0 ||
      (shown.display == 'inline-block' && part.previousSibling?.nodeType == Node.TEXT_NODE);
    if (!buttons.some(hasGap)) continue;
    const isBelow = ({box}) => buttons.some(other => Math.abs(box.top - other.box.bottom) < 4);
    if (!buttons.some(isBelow)) continue;
    for (const {part, box} of buttons) {
      if (box.top > buttons[0].box.top + 4) changes.push([part, 'margin-top', '8px']);
    }
  }
  for (const change of changes) hold(...change);
}

// At the end of a line, the box of an option would seem to belong to the words before it.
function keepOptionsWhole() {
  const words = document.createRange();
  const isApart = box => {
    const parts = document.createTreeWalker(document.body);
    parts.currentNode = box;
    while (parts.nextNode()) {
      const part = parts.currentNode;
      if (part.tagName == 'BR' || (part.tagName && getComputedStyle(part).display != 'inline')) return false;
      const first = part.data?.search(/\S/) ?? -1;
      if (first < 0) continue;
      words.setStart(part, first);
      words.setEnd(part, first + 1);
      return words.getBoundingClientRect().top >= box.getBoundingClientRect().bottom;
    }
    return false;
  };
  for (const box of document.querySelectorAll('input:is([type=radio],[type=checkbox])')) {
    if (!isApart(box)) continue;
    const end = document.createElement('br');
    box.before(end);
    if (isApart(box)) end.remove();
  }
}

// Nothing scrolls but the whole page, so a field is as high as its text, also while that is being written.
function growFields() {
  const grow = field => {
    if (field.scrollHeight <= field.clientHeight) return;
    field.style.height = field.scrollHeight + field.offsetHeight - field.clientHeight + 'px';
  };
  document.querySelectorAll('textarea, select:is([multiple], [size])').forEach(grow);
  document.oninput = ({target}) => target.matches('textarea') && grow(target);
}

// The page is as high as its text, so it has nothing to scroll when a table of contents leads to a place in
// it.
function leadWithin() {
  document.onclick = event => {
    const link = event.target.closest(':is(a,area)[href^="#"]');
    if (!link) return;
    event.preventDefault();
    const name = decodeURIComponent(link.getAttribute('href').slice(1));
    const place = document.getElementById(name) ?? document.getElementsByName(name)[0];
    if (!place && name && name != 'top') return;
    const way = document.createElement('a');
    const zoom = place?.closest('table[style*=zoom]')?.style.zoom || 1;
    way.href = 'place:' + (place ? place.getBoundingClientRect().top * zoom + scrollY : 0);
    way.click();
  };
}

// Films and sounds from elsewhere don't load here, and frames, in which most films stand, show nothing. Whoever
// presses one is led to it. What a form sends to a frame would not even leave, and goes from the page instead.
function leadToFilms() {
  for (const frame of document.querySelectorAll('iframe,embed')) {
    const {width, height} = getComputedStyle(frame);
    const isSeen = frame.style.display != 'none' && ![width, height].some(side => parseFloat(side) < 20);
    const link = document.createElement('a'), address = frame.getAttribute('src');
    if (address) link.href = address.replace(/^\/\//, 'https://');
    link.dataset.frame = '';
    link.textContent = '▶ ' + link.host;
    frame.replaceWith(...(isSeen && link.href.startsWith('http') ? [link] : []));
  }
  for (const film of document.querySelectorAll(':is(video,audio):not(a *)')) {
    const address = film.src || film.querySelector('source')?.src;
    if (!/^https?:/.test(address)) continue;
    const link = document.createElement('a');
    link.href = address;
    link.style.display = 'inline-block';  // as large as the film, which takes no press any more
    film.inert = true;
    film.replaceWith(link);
    link.append(film);
  }
}

// Whatever one of them can't take leaves the others their work.
if (location.protocol == 'data:') {
  const steps = [
    showSigns, numberPoints, makeTables, holdColumns, fitBoxes, fitHeadings, clearTexts, fitIndents, fitScreen,
    alignLines, keepOptionsWhole, growFields, leadWithin, leadToFilms];
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      console.error(error);
    }
  }
}
