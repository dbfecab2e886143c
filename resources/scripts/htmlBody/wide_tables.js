function addRule(text) {
  const rule = document.createElement('style');
  rule.dataset.guard = '';
  rule.textContent = text;
  document.head.append(rule);
  return rule;
}

// The words of a table that ran over the edge of its coloured card could be unreadable there, and many editors
// give tables a frame that cuts off what it has no room for.
function cardOf(table) {
  const around = [];
  for (let part = table.parentElement; part != document.body; part = part.parentElement) around.unshift(part);
  let card, behind = 'rgb(255, 255, 255)';
  for (const part of around) {
    const {backgroundColor, backgroundImage, borderRightWidth, overflowX} = getComputedStyle(part);
    const color = backgroundColor == 'rgba(0, 0, 0, 0)' ? behind : backgroundColor;
    const isFrame = backgroundImage != 'none' || parseFloat(borderRightWidth) || overflowX != 'visible';
    if (color != behind || isFrame || part.matches('td,th')) card = part;
    behind = color;
  }
  return card;
}

// The tables that may have to become narrower, and what makes all that are still too wide so.
function findWideTables() {
  const page = document.body.getBoundingClientRect();
  const tables = [...document.querySelectorAll('table:not([data-column],table:not([data-column]) table)')];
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
  // Thin lines stay as thick as they are, hence the point to spare. Large letters can be read for longer.
  const shrink = (least, wide = tooWide()) => {
    const frames = wide.map(table => [
      table, roomFor(table) - 1, table.getBoundingClientRect().width, Math.max(sizeOfText(table) / 13, 1)]);
    for (const [table, room, width, size] of frames) table.style.zoom = Math.max(room / width, least / size);
  };
  const narrowFields = how => {
    for (const table of tooWide()) {
      table.style.zoom = 1;
      table.dataset.dense = how;
      for (let part = table.parentElement; part != document.body; part = part.parentElement) {
        for (const kind of ['margin', 'padding']) {
          if (Math.min(...sidesOf(part, kind)) <= 8) continue;
          for (const side of ['-left', '-right']) hold(part, kind + side, '8px');
        }
      }
    }
  };
  const breakWords = long => {
    const isLong = ({dataset, childNodes}) => dataset.words == 'times' ||
      [...childNodes].some(({nodeType, data}) => nodeType == Node.TEXT_NODE && long.test(data));
    const broken = cellsTooWide().filter(isLong);
    for (const table of broken.length ? tooWide() : []) table.style.zoom = 1;
    for (const element of broken) {
      if (element.dataset.words == 'times') delete element.dataset.words;
      else element.dataset.broken = '';
    }
  };
  return {page, tables, tooWide, cellsTooWide, shrink, narrowFields, breakWords};
}

// In a column beside another, a table would lie over that.
function giveWholeWidth({page, tables}) {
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
}

// No cell becomes narrower than what has a width in it. Labels keep theirs.
function freeWidths({tooWide, cellsTooWide}) {
  if (tooWide().length) {
    const fields = 'td :is(textarea,select,input:not([type=radio],[type=checkbox],[type=submit],[type=reset]))';
    const widths = [...document.querySelectorAll(fields)].map(field => [field, Math.min(field.offsetWidth, 80)]);
    addRule(fields + '{width:100%!important}');
    for (const [field, width] of widths) hold(field, 'min-width', width + 'px');
  }
  const held = cellsTooWide().filter(element => {
    const {unit, value} = element.computedStyleMap().get('width');
    return unit == 'px' && value > 80 && !element.matches('td,th,img,video,svg,svg *,input,select,textarea');
  });
  for (const element of held) hold(element, 'width', 'auto');
  for (const element of held.filter(isBar)) hold(element, 'min-width', '80px');
}

// A mail address goes on in the next line with its domain.
function splitAddresses({cellsTooWide}) {
  const parts = cellsTooWide().filter(part => !part.matches('textarea,option,style,svg *'));
  for (const text of parts.flatMap(({childNodes}) => [...childNodes])) {
    if (text.nodeType != Node.TEXT_NODE) continue;
    for (const {index} of [...text.data.matchAll(/(?<=[\w.+-])@(?=[\w-]+\.)/g)].reverse()) {
      const gap = document.createElement('wbr');
      gap.dataset.address = '';
      text.splitText(index).before(gap);
    }
  }
}

// In a list of many columns, that would leave too little width to the others.
function breakAddresses({tooWide, shrink}) {
  const findLists = () => tooWide().filter(table => table.querySelector('[data-address]'));
  shrink(0.7, findLists());
  for (const list of findLists()) {
    list.style.zoom = 1;
    for (const gap of list.querySelectorAll('[data-address]')) {
      gap.parentElement.dataset.broken = '';
      gap.remove();
    }
  }
  shrink(0.8);
}

function headingsOf(table) { return [...table.rows].find(({cells}) => cells.length > 1) ?? table; }

// Dates, hours and phone numbers would break at their hyphens, and nobody reads two such dates at a glance.
function holdNumbers() {
  const number = /(?<![\w.:\/-])(?![A-Z\d:-]{15})[A-Z\d:]+(-[A-Z\d:]+)+(?![\w.:\/-])/g;
  const found = [], range = document.createRange();
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode, part = text.parentElement;
    if (!part.matches(':is(td,th,td *,th *):not(textarea,option,style,svg *)')) continue;
    for (const {0: {length}, index} of text.data.matchAll(number)) {
      if (part.textContent.trim().length == length) part.dataset.words = 'date';
      else found.unshift([text, index, index + length]);
    }
  }
  for (const [text, from, to] of found) {
    const whole = document.createElement('span');
    whole.dataset.words = 'date';
    if (text.data[from - 1] == '~') whole.style.display = 'inline-block';  // may begin a line
    range.setStart(text, from);
    range.setEnd(text, to);
    range.surroundContents(whole);
  }
}

// What the cells hold tells how narrow they may become. Answers what notes it anew for those of some tables.
function noteWords() {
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
  // Beside a few names, the duties of a post would fill a whole screen with some letters a line.
  const isOnlyLongOne = (cell, text) => text.length > 60 &&
    [...cell.parentElement.children].every(other => other == cell || other.textContent.length < 60);
  // "姓　名": forms draw their short labels out to the length of the others.
  const drawnOut = /^(?!.{13})\p{Script=Han}([ \xa0\u3000]+\p{Script=Han}){1,3}\W?$/u;
  // Those beside several lines are meant to stand on end.
  const isOnEnd = (cell, text, size) => {
    const {unit, value} = cell.computedStyleMap().get('width');
    return unit == 'px' && value < text.replace(/\s/g, '').length * parseFloat(size);
  };
  const note = ([cell, text, size]) => {
    cell.style.setProperty('--letter', size);
    const isHeading = cell.matches('th') || headings.has(cell);
    cell.dataset.words = drawnOut.test(text) && !isOnEnd(cell, text, size) ? 'label' :
      /^(?!.{21})(\W?[A-Z\d]+(-[A-Z\d]+)+\W?|[¥￥$€] [\d,.]+)$/.test(text) ? 'date' :
      /^(?!\d{4}-\d+-\d+.)\d+( ?[-–—~～:：至]+ ?\d+)+$/.test(text) ? 'times' :
      /.{13}/u.test(text) ? isOnlyLongOne(cell, text) ? 'many' : 'some' :
      isHeading && /[^\s\p{P}!-~]{5}/u.test(text) ? 'few' : /[^\s\p{P}!-~]{7}/u.test(text) ? 'some' : 'whole';
  };
  texts.forEach(note);
  addRule('[data-words=whole]{word-break:keep-all!important}' +
          '[data-words=some]{min-width:calc(7*var(--letter))!important}' +
          '[data-words=many]{min-width:clamp(7*var(--letter),11*var(--letter),200px)!important}' +
          '[data-words=few]{min-width:calc(3.6*var(--letter))!important}' +
          '[data-words=pairs]{min-width:calc(2.6*var(--letter))!important}' +
          ':is(td,th,td *,th *):is([data-words=date],[data-words=times],[data-words=label])' +
          '{white-space:nowrap!important}' +
          // What was given a width grows with them.
          'td :is([data-words=date],[data-words=date] :not(img,svg),[data-words=times] :not(img,svg))' +
          '{min-width:min-content!important}');
  return tables => texts.filter(([cell]) => tables.includes(cell.closest('table'))).forEach(note);
}

// A label that is drawn out takes no more room than it has to, but stays on its line.
function narrowLabels(tables) {
  for (const label of tables.flatMap(table => [...table.querySelectorAll('[data-words=label]')])) {
    const texts = document.createTreeWalker(label, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) texts.currentNode.data = texts.currentNode.data.replace(/[\xa0\u3000]+/g, '\xa0');
  }
}

// A pay slip is one long line of amounts, and a roster has a column for each day. Slips are read more easily that
// way than in very small letters. Fields that were moved could lose their form.
function turnLongOnes({page, tooWide}, noteWordsIn, areOnlySlips) {
  const isLong = table => {
    const lines = linesOf(table), {length} = lines;
    const columns = Math.max(...lines.map(({cells}) => cells.length));
    const isSlip = length < 4 && columns > 3 * length && !table.querySelector('img');
    return table.offsetWidth > page.width && !table.querySelector('table,button,input,select,textarea') &&
      length > 1 && (areOnlySlips ? isSlip : columns > 1.5 * length);
  };
  for (const table of tooWide()) {
    const long = [table, ...table.querySelectorAll('table')].filter(isLong);
    if (!long.length) continue;
    table.style.zoom = 1;
    delete table.dataset.dense;
    long.forEach(turnTable);
    noteWordsIn(long);
  }
}

// Where a table only lays out the page, what finds no room beside the rest stands below it. Lists have lines or
// more columns.
function layApart({tooWide}) {
  const hasLine = cell => {
    const {borderTopWidth, borderBottomWidth} = getComputedStyle(cell);
    return parseFloat(borderTopWidth) + parseFloat(borderBottomWidth) > 0;
  };
  const layouts = tooWide().filter(table => table.querySelector('table') && [...table.rows].every(
      ({cells}) => [...cells].filter(cell => !isMargin(cell)).length < 5 && ![...cells].some(hasLine)));
  for (const table of layouts) {
    for (const cell of [...table.rows].flatMap(({cells}) => [...cells]).filter(isMargin)) cell.remove();
    table.dataset.column = 'apart';
  }
  return layouts.length > 0;
}

// Nothing leads to columns beyond the edge. A table that would reach there gets fields of its cells' width,
// then it may break addresses, then it shrinks until names stay whole and longer texts have room for some
// words. Only when that isn't enough it breaks names, and dates and numbers last. Pictures take any width, so
// that some has to be kept for them.
function fitTables() {
  const wide = findWideTables(), {tooWide, cellsTooWide, shrink, narrowFields, breakWords} = wide;
  addRule('td,th,td *,th *{overflow-wrap:break-word}[data-broken]{overflow-wrap:anywhere!important}');
  giveWholeWidth(wide);
  const roomForPictures = addRule('td img{max-width:5em!important}');
  freeWidths(wide);
  splitAddresses(wide);
  breakWords(/(?<![!-~])(?![\w-]{17,20}(?![!-~]))[!-~]{17}/);
  holdNumbers();
  const noteWordsIn = noteWords();
  narrowLabels(tooWide());
  addRule('[data-dense] :is(td,th,td *,th *){letter-spacing:normal!important}' +
          '[data-dense] td>:only-child[style*=indent]:not([style*="indent:-"],[style*="indent: -"])' +
          '{text-indent:0!important}' +
          '[data-dense] :is(td,th){padding-left:3px!important;padding-right:3px!important}' +
          '[data-dense=most] :is(td,th){padding-left:1px!important;padding-right:1px!important}' +
          '[data-dense=most] :is([data-words=some],[data-words=many]){min-width:calc(4.6*var(--letter))!important}');
  shrink(0.8);
  // The margins that word processors give to every cell take up to a third of the width, as do the indents of
  // texts that their writers give to tables, too. Some editors put gaps between all letters.
  narrowFields('');
  shrink(0.8);
  if (layApart(wide)) {
    roomForPictures.remove();
    holdColumns();
    fitTables();
    return;
  }
  breakAddresses(wide);
  // Numbers of people, accounts and contracts, and hours from and to, are read more easily in somewhat smaller
  // letters than in two lines.
  breakWords(/(?<![!-~])[\w-]{17,20}(?![!-~])/);
  shrink(0.6);
  // Headings break first: in one more line they are still read at a glance, unlike a list of names on end. Two
  // letters stay together in any case.
  for (const isLast of [false, true]) {
    if (isLast) {
      turnLongOnes(wide, noteWordsIn);
      shrink(0.6);
    }
    for (const table of tooWide()) {
      table.style.zoom = 1;
      // The first line of a table that only lays out the page holds all of it.
      const inner = [table, ...table.querySelectorAll('table')].filter(part => !part.querySelector('table'));
      for (const breaking of isLast ? [table] : inner.map(headingsOf)) {
        for (const cell of breaking.querySelectorAll('[data-words=whole],[data-words=few],[data-words=label]'))
          cell.dataset.words = /[^\s\p{P}!-~]{2}/u.test(cell.textContent) ? 'pairs' : '';
      }
    }
    shrink(0.55);
    if (!isLast) {
      turnLongOnes(wide, noteWordsIn, true);
      shrink(0.5);
    }
  }
  // Small amounts are read more easily than ones that go on in the next line.
  narrowFields('most');
  shrink(0.47);
  for (const element of cellsTooWide()) {
    element.dataset.broken = '';
    delete element.dataset.words;
  }
  const rooms = [...document.querySelectorAll('td img')].map(image => [image.closest('td'), image.offsetWidth]);
  for (const [cell, width] of rooms) {
    if (!cell.matches('[data-words=some],[data-words=many],[data-slice]')) hold(cell, 'min-width', width + 'px');
  }
  roomForPictures.remove();
  shrink(0.55);
  // The days of a month are more columns than have room then. Who can't read them makes the window larger.
  narrowFields('most');
  shrink(0);
}
