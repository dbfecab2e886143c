// Some portals and editors write tables as rows of boxes. Where those have no room, a table keeps its columns.
function makeTables() {
  const isCell = part => !part.matches('a,button,input,img,td,th') && part.textContent.trim().length < 25 &&
    [...part.querySelectorAll('*')].every(
        inner => !inner.matches('img') && getComputedStyle(inner).display == 'inline');
  const hasOnlyCells = row => [...row.children].every(isCell) &&
    [...row.childNodes].every(node => node.nodeType != Node.TEXT_NODE || !node.data.trim());
  const isLine = row => {
    const {display, flexDirection, alignItems} = getComputedStyle(row), parts = [...row.children];
    return parts.length > 2 && hasOnlyCells(row) && !alignItems.endsWith('end') && (display == 'table-row' ||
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

function isMargin(cell) {
  const {backgroundColor, borderTopWidth} = getComputedStyle(cell);
  return !cell.textContent.trim() && !cell.querySelector('img,input,svg,table') &&
    backgroundColor == 'rgba(0, 0, 0, 0)' && !parseFloat(borderTopWidth);
}

// Newsletters stand in tables of a single column, which would grow, and then shrink, with the widest table in
// them. Empty cells on both sides are only their margins. A column within another table shrinks with that.
function holdColumns() {
  // Each reading begins like the first.
  for (const {style, dataset} of document.querySelectorAll('[data-dense],[data-broken]')) {
    style.zoom = '';
    delete dataset.dense;
    delete dataset.broken;
  }
  for (const table of document.querySelectorAll('table')) {
    if (table.parentElement.closest('table:not([data-column])')) continue;
    const lines = [...table.rows].map(({cells}) => [...cells]);
    const isColumn = lines.every(cells => cells.length < 2 || cells.filter(cell => !isMargin(cell)).length < 2);
    const around = table.parentElement.closest('[data-column=apart]') ?? blockOf(table.parentElement);
    const {paddingLeft, paddingRight} = getComputedStyle(around);
    const room = around.offsetWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
    if (!isColumn || table.offsetWidth < room * 0.9) continue;
    // What an empty cell moves to the right, as a signature, stays there.
    const {left, right} = table.getBoundingClientRect();
    const moved = lines.map(cells => cells.find(cell => !isMargin(cell))).filter(cell => cell).map(cell => {
      const own = cell.getBoundingClientRect();
      return [cell, Math.round(own.left - left - (right - own.right))];
    }).filter(([, gap]) => gap > 9);
    for (const [cell, gap] of moved) {
      cell.style.paddingLeft = gap + parseFloat(getComputedStyle(cell).paddingLeft) + 'px';
      cell.dataset.moved = '';
    }
    table.dataset.column = '';
    table.style.zoom = '';
    for (const cells of lines) {
      for (const cell of cells) {
        if (cells.length > 1 && isMargin(cell)) cell.remove();
        cell.colSpan = 1;
      }
    }
    hold(table, 'table-layout', 'fixed');
    if (!hasShare(table)) hold(table, 'width', '100%');
    for (const part of [...table.rows].flatMap(({cells}) => [...cells])) hold(part, 'width', 'auto');
    for (const part of table.querySelectorAll(':scope > colgroup, :scope > col')) part.remove();
  }
}

// The slices of a poster shrink all alike, so that they still fit together. A point that is drawn out to a line or
// a gap is none. Photos that stand apart, with an empty cell between them, say, or that have a share of the table
// each, keep their columns.
function holdSlices() {
  const widthIn = cell => {
    const picture = cell.querySelector('img'), width = picture?.computedStyleMap().get('width');
    return width?.unit == 'px' ? width.value : picture?.naturalWidth ?? 0;
  };
  const isPoint = cell => cell.querySelector('img')?.naturalWidth == 1;
  const standsApart = cell => !cell.querySelector('img') || parseFloat(getComputedStyle(cell).paddingLeft) > 0 ||
    (hasShare(cell) && !cell.dataset.slice);
  for (const table of document.querySelectorAll('table')) {
    if (table.textContent.trim() || table.querySelector('table,img ~ img')) continue;
    const lines = [...table.rows].map(({cells}) => [...cells]);
    if (lines.flat().some(standsApart)) continue;
    const whole = Math.max(...lines.map(
        cells => cells.reduce((sum, cell) => sum + (isPoint(cell) ? 0 : widthIn(cell)), 0)));
    if (whole <= table.offsetWidth + 1 || !lines.some(({length}) => length > 1)) continue;
    hold(table, 'width', '100%');
    for (const cell of lines.flat()) {
      cell.dataset.slice = table.offsetWidth / whole;
      if (widthIn(cell)) hold(cell, 'width', 100 * widthIn(cell) / whole + '%');
    }
  }
}
