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
    if (points.length == list.children.length && !points.some(({className}) => indent.test(className))) continue;
    const numbers = [];
    for (const point of points) {
      const level = Number(indent.exec(point.className)?.[1] ?? 0);
      numbers.length = level + 1;
      point.value = numbers[level] = (numbers[level] ?? 0) + 1;
      point.style.listStyleType = ['decimal', 'lower-alpha', 'lower-roman'][level % 3];
    }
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
    if (!texts.currentNode.data.trim() || part.closest('table:not([data-column]),marquee,svg,style')) continue;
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
    if (parseFloat(getComputedStyle(block).fontSize) > leastOfHeading) hold(block, 'font-size', leastOfHeading + 'px');
    for (const {part, size, gap} of letters) {
      const fitting = Math.max(Math.floor(size * room / width), leastOfHeading);
      part.style.setProperty('font-size', fitting + 'px', 'important');
      part.style.setProperty('letter-spacing', gap * fitting / size + 'px', 'important');
      part.style.setProperty('line-height', 'normal', 'important');
    }
  }
}

// What a program has printed stands in columns only while its lines are whole.
function fitPrints() {
  const leastSize = 7, text = document.createRange();
  for (const print of document.querySelectorAll('pre:not(table:not([data-column]) *)')) {
    if (!/\S  +\S/.test(print.textContent)) continue;
    hold(print, 'white-space', 'pre');
    text.selectNodeContents(print);
    const {width} = text.getBoundingClientRect(), {fontSize, paddingLeft, paddingRight} = getComputedStyle(print);
    print.style.whiteSpace = '';
    const room = print.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
    const fitting = Math.floor(10 * parseFloat(fontSize) * room / width) / 10;
    if (width > room && fitting >= leastSize) hold(print, 'font-size', fitting + 'px');
  }
}

// Paper has room for signatures that begin far to the right. Here they begin where they still fit on a line,
// and longer texts after a third, but for those that make room for the label beside them.
function fitIndents() {
  const page = document.body.getBoundingClientRect();
  const most = Math.floor(page.width / 3);
  // A seal lies on the text, and not before it. Those beyond the edge have been moved to the right.
  const hasLabel = element => {
    const {paddingLeft, textIndent} = getComputedStyle(element);
    const start = element.getBoundingClientRect().left + parseFloat(paddingLeft) + parseFloat(textIndent);
    return [...element.children].some(part => getComputedStyle(part).position == 'absolute' &&
      part.style.left != 'auto' && part.getBoundingClientRect().right < start + 9);
  };
  const indents = [...document.querySelectorAll('[style*=margin],[style*=padding],[style*=indent]')].flatMap(
      element => ['marginLeft', 'paddingLeft', 'textIndent'].filter(side => /^\d.*[a-z%]$/.test(element.style[side]))
          .map(side => ({element, side, width: parseFloat(getComputedStyle(element)[side])}))).filter(
      ({element, width}) => width > most && !isFloating(element.previousElementSibling) &&
        (element.matches('[data-moved]') || !hasLabel(element)));
  for (const {element, side} of indents) element.style[side] = 0;
  const line = document.createRange();
  for (const indent of indents) {
    line.selectNodeContents(indent.element);
    const [element, text] = [indent.element, line].map(part => part.getBoundingClientRect());
    indent.room = element.right - parseFloat(getComputedStyle(indent.element).paddingRight) - text.right - 1;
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
  for (const side of ['marginRight', 'paddingRight']) {
    for (const element of document.querySelectorAll('[style*=margin],[style*=padding]')) {
      const shown = getComputedStyle(element), own = element.style[side], width = parseFloat(shown[side]);
      const isAsWideAsText = shown.display == 'inline-block' || shown.float == 'right';
      if (!(isAsWideAsText || shown.textAlign.endsWith('right')) || !(parseFloat(own) >= 1)) continue;
      // The numbers of a list only have a field on their right. For those of a long one, this would take minutes.
      const gap = parseFloat(shown.paddingRight) - parseFloat(shown.paddingLeft);
      if (element.matches('td,th') && gap < 20) continue;
      const {height} = element.getBoundingClientRect();
      element.style[side] = 0;
      let {left, height: least} = element.getBoundingClientRect();
      if (isAsWideAsText) {
        const around = blockOf(element.parentElement);
        left = around.getBoundingClientRect().left + parseFloat(getComputedStyle(around).paddingLeft) +
          parseFloat(getComputedStyle(element).marginLeft);
      }
      line.selectNodeContents(element);
      const room = line.getBoundingClientRect().left - left - 1;
      element.style[side] = least < height ? Math.min(Math.max(room, 0), width) + 'px' : own;
    }
  }
  // Many are moved there by blanks, where those are kept also by ordinary ones.
  const widthOf = (text, from, to) => {
    line.setStart(text, from);
    line.setEnd(text, to);
    return [...line.getClientRects()].reduce((sum, box) => sum + box.width, 0);
  };
  const surplus = new Map(), parts = [];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  // Each line by itself. All are parted before the first is measured, which lays out the page anew.
  while (texts.nextNode()) {
    const text = texts.currentNode;
    const areKept = getComputedStyle(text.parentElement).whiteSpace.startsWith('pre');
    const end = areKept && /(^|\n)\s{9}/.test(text.data) ? text.data.indexOf('\n') + 1 : 0;
    if (end) text.splitText(end);
    parts.push({text, areKept, end});
  }
  for (const {text, areKept, end} of parts) {
    const blanks = text.length - text.data.trimStart().length;
    const gaps = areKept ? /\s{9}/ : /[\xa0\u2002\u2003\u3000]\s{8}/;
    const isMoved = gaps.test(text.data.slice(0, blanks));
    if (!isMoved || text.parentElement.closest('table:not([data-column]),u')) continue;
    const gap = widthOf(text, 0, blanks);
    const block = blockOf(text.parentElement);
    const edge = block.getBoundingClientRect().right - parseFloat(getComputedStyle(block).paddingRight);
    const {left} = line.getBoundingClientRect();
    // Word processors write them apart from what they move, and that in several parts.
    let width = widthOf(text, blanks, text.length);
    const rest = document.createTreeWalker(block);
    rest.currentNode = text;
    const isOnLine = part => !part.tagName ||
      (part.tagName != 'BR' && getComputedStyle(part).display.startsWith('inline'));
    while (!end && rest.nextNode() && isOnLine(rest.currentNode)) {
      if (rest.currentNode.data) width += widthOf(rest.currentNode, 0, rest.currentNode.length);
    }
    const room = edge - 2 - left - width;
    if (room > 0 && room < gap) surplus.set(text, Math.ceil(blanks * (1 - room / gap)));
  }
  for (const [text, count] of surplus) text.data = text.data.slice(count);
}
