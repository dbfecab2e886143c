// Office systems show what was filled in as fields, which nobody could scroll to read the rest.
function showFilledIn() {
  for (const field of document.querySelectorAll('input:is([readonly],[disabled])')) {
    if (field.type != 'text' || field.scrollWidth <= field.clientWidth) continue;
    const text = document.createElement('textarea');
    for (const attribute of field.attributes) text.setAttributeNode(attribute.cloneNode());
    text.textContent = field.value;
    text.rows = 1;
    field.replaceWith(text);
  }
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
