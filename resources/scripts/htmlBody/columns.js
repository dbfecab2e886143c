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
    // The single column of a newsletter may stand beside others itself.
    const end = 'body,marquee,:is(td,th):not([data-column=""] > * > tr > *)';
    for (let part = text.parentElement; !part.matches(end); part = part.parentElement) {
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

// What was placed where nothing stood in a wide window, as a mark in the corner, stands before the text that it
// would cover. What then finds no room for its words beside others takes the whole width.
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
  // A logo or a portrait stands before the words that made room for it, a seal behind or above its own.
  const isBeside = element => {
    const {zIndex, marginTop} = getComputedStyle(element);
    return element == element.parentElement.firstElementChild && element.offsetWidth < innerWidth * 0.7 &&
      !(zIndex < 0 || parseFloat(marginTop) < 0) && (element.matches('img') || element.querySelector('img'));
  };
  let placed = [...document.body.querySelectorAll(':not([data-poster])')].filter(element => {
    const {position, opacity, transform} = getComputedStyle(element);
    return position == 'absolute' && opacity == 1 && transform == 'none' &&
      (element.innerText?.trim() || isBeside(element));
  });
  // What gives way may come to lie below one that covered nothing before.
  for (let count; count != placed.length;) {
    count = placed.length;
    placed = placed.filter(element => {
      if (!covers(element)) return true;
      hold(element, 'position', 'relative');
      hold(element, 'inset', 0);
      hold(element, 'display', 'inline-block');
      return false;
    });
  }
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
