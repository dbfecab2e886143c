#include "platform/device/web/module/engine_page.h"

#include "platform/device/web/module/hidden_view.h"

#include <QAuthenticator>
#include <QBuffer>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QKeyEvent>
#include <QMimeDatabase>
#include <QNetworkProxyFactory>
#include <QRegularExpression>
#include <QSslCertificate>
#include <QSslError>
#include <QStringDecoder>
#include <QUuid>
#include <QWebEngineCertificateError>
#include <QWebEngineDownloadRequest>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestJob>

namespace {

constexpr int kAborted = -3, kNotKept = -400;
const QString kHeightMark = "yarrowen-height ", kFilesMark = "yarrowen-files ", kDragMark = "yarrowen-drag ",
              kListMark = "yarrowen-list ", kUseMark = "yarrowen-use ", kFocusMark = "yarrowen-focus ",
              kReachedMark = "yarrowen-reached ", kOpenMark = "yarrowen-open", kCloseMark = "yarrowen-close",
              kHeldMark = "yarrowen-held", kFrameMark = "yarrowen-frame ", kLinkMark = "yarrowen-link ",
              kEditorMark = "yarrowen-editor ", kUnseenMark = "yarrowen-unseen";

// Runs in each frame, out of the sight of its own scripts. The list of a form field would open as a window of
// the desktop, so it unfolds in its place.
const QString kScript = R"(
// What is placed below the end of a text can be measured only from a view that ends above it. Once the view has
// followed, it is still there.
let textHeight = 0, placedHeight = 0;
function contentHeight() {
  const root = document.documentElement;
  if (!root) return 0;
  const {height} = root.getBoundingClientRect();
  if (root.scrollHeight > innerHeight + 1) placedHeight = root.scrollHeight;
  else if (height != textHeight) placedHeight = 0;
  textHeight = height;
  return Math.ceil(Math.max(height, placedHeight));
}
// Out of sight stand those that only keep browsers from filling in others.
function asksForLogin() {
  return [...document.querySelectorAll('input[type=password]')].some(field => {
    const {right, bottom, width} = field.getBoundingClientRect();
    return width > 1 && right > 0 && bottom + scrollY > 0 && getComputedStyle(field).visibility == 'visible';
  });
}
// Some keep a login open in a frame that nobody sees. Of an error there, only the title of its page tells.
const isRefusal = () => asksForLogin() || /^((HTTP|Error)\D*)?[45]\d\d\b/i.test(document.title);
if (window !== top) console.log('%3' + (innerHeight > 20 && isRefusal()));
function tellHeight() { if (window === top) console.log('%1' + contentHeight()); }
const heights = new ResizeObserver(tellHeight);
// Asked between two frames, a page may be lower than in both, as while a picture takes the place of another one.
// So the next frame tells in any case.
function watchHeight() {
  heights.disconnect();
  if (document.documentElement) heights.observe(document.documentElement);
}
watchHeight();
const unfold = event => {
  const list = event.target;
  if (event.defaultPrevented || list.multiple || list.size > 1 || list.disabled) return;
  event.preventDefault();
  const folded = [];
  const lay = look => {
    for (const name in look) {
      folded.unshift([name, list.style.getPropertyValue(name), list.style.getPropertyPriority(name)]);
      list.style.setProperty(name, look[name], 'important');
    }
  };
  // Pages give a list the height of its one line, and what stands behind it for a background, or lay it unseen
  // over a sign of their own.
  const {position} = getComputedStyle(list);
  lay({height: 'max-content', 'max-height': 'none', 'min-width': list.offsetWidth + 'px', opacity: 1,
       'background-color': 'Field', color: 'FieldText', 'z-index': 9999,
       position: position == 'static' ? 'relative' : position});
  list.size = Math.max(2, Math.min(list.querySelectorAll('option, optgroup').length, 6));
  list.focus();
  list.scrollTop = list.selectedOptions[0]?.offsetTop - list.clientHeight / 2;
  console.log('%2true');
  // A bar that clips what it holds, or the edge of the screen, would cut the list off.
  new IntersectionObserver(([{intersectionRatio, boundingClientRect: {x, y, width, height}}], observer) => {
    observer.disconnect();
    if (intersectionRatio > 0.99 || !list.size) return;
    lay({position: 'fixed', left: 0, top: 0, width: width + 'px', 'box-sizing': 'border-box'});
    const origin = list.getBoundingClientRect();  // not the screen's where an ancestor is transformed
    lay({left: x - origin.x + 'px', top: Math.max(0, Math.min(y, innerHeight - height)) - origin.y + 'px'});
  }).observe(list);
  // Who turns the wheel elsewhere wants to go on there.
  const leave = ({target}) => list.contains(target) || list.blur();
  document.addEventListener('wheel', leave, {passive: true});
  // A finger beside the words of an option chooses it without a click.
  const kinds = ['gesturetap', 'blur', 'keydown'];
  const heard = event => {
    if (event.type == 'keydown') {
      if (!['Enter', 'Escape'].includes(event.key)) return;
      event.preventDefault();
      event.stopPropagation();
    } else if (event.target == list && event.type != 'blur') return;
    for (const kind of kinds) list.removeEventListener(kind, heard);
    document.removeEventListener('wheel', leave);
    setTimeout(() => {  // the option is chosen after this
      list.removeAttribute('size');  // with one, pages leave out their arrow
      for (const style of folded) list.style.setProperty(...style);
      console.log('%2false');
    });
  };
  for (const kind of kinds) list.addEventListener(kind, heard);
};
// After the list's own listeners: pages may open something of their own instead.
addEventListener('mousedown', ({target}) => {
  if (target instanceof HTMLSelectElement) target.addEventListener('mousedown', unfold, {once: true});
}, true);
// Where a list takes several choices, a finger holds no key that adds one to the others.
addEventListener('mousedown', event => {
  const choice = event.target, list = choice.closest?.('select');
  if (!list?.multiple) return;
  event.preventDefault();
  if (!(choice instanceof HTMLOptionElement) || choice.matches(':disabled') || list.matches(':disabled')) return;
  const {scrollTop} = list;
  choice.selected = !choice.selected;
  setTimeout(() => void (list.scrollTop = scrollTop));  // the engine goes to the first one chosen
  for (const kind of ['input', 'change']) list.dispatchEvent(new Event(kind, {bubbles: true}));
}, true);
// For a link without a whole address, as "www.example.com" is in the program's own HTML, the engine would show
// an empty page, and ask nobody.
addEventListener('click', event => {
  const link = event.target.closest?.('a[href], area[href]');
  if (link?.protocol == ':') event.preventDefault();
}, true);
)";

// Whoever writes a document anew, as many pages do with the frame of an editor, drops all that listens there.
// So what the other scripts have to listen to is told again. Of a component that keeps its fields to itself,
// they hear what stands in it. Stands before them.
const QString kLastingScript = R"(
const {addEventListener: listen} = self, listeners = [];
self.addEventListener = (kind, hear, how) => {
  const listener = [kind, event => {
    Object.defineProperty(event, 'target', {value: event.composedPath()[0], configurable: true});
    hear(event);
  }, how];
  listeners.push(listener);
  listen.apply(self, listener);
};
new MutationObserver(() => listeners.forEach(listener => listen.apply(self, listener))).observe(document, {childList: true});
)";

// A drag to the right leaves the screen, unless something below the finger takes it: what has been scrolled,
// a slider, a place to sign, or a script that says so at the first move or lets something follow the finger.
// Nor does it where somebody may want to choose words, in a text that he writes or after a long press: what
// he has written would be lost.
const QString kDragScript = R"(
const takesDrag = part => part instanceof Element && (part.scrollLeft >= 1 || part.isContentEditable ||
  part.matches('audio, canvas, input, textarea, video') || !/auto|manipulation|pan-x/.test(getComputedStyle(part).touchAction));
const placeOf = part => part.getBoundingClientRect().x;
let press, place;
const take = () => {
  press = null;
  console.log('%1true');
};
addEventListener('touchstart', event => {
  press = event;
  place = placeOf(event.target);
  if (scrollX >= 1 || event.composedPath().some(takesDrag)) take();
}, {capture: true, passive: true});
// The controls of a film keep what touches them to themselves, but for this.
addEventListener('pointerover', event => {
  if (event.target.matches('audio, video')) take();
}, {capture: true, passive: true});
addEventListener('contextmenu', take, {capture: true, passive: true});
addEventListener('touchmove', event => {
  if (!press) return;
  const events = [press, event];
  press = null;
  setTimeout(() => console.log('%1' +
    (events.some(event => event.defaultPrevented) || placeOf(event.target) != place)));
}, {capture: true, passive: true});
)";

// A form that one comes back to, from a link in it, still has its contents.
const QString kUseScript = R"(
const isBack = performance.getEntriesByType('navigation')[0]?.type == 'back_forward';
if (self == top && !isBack) console.log('%1read');
// A frame of another server tells only its size.
const isUnseen = () => {
  if (innerHeight <= 20) return true;
  if (!frameElement) return false;
  const {right, bottom} = frameElement.getBoundingClientRect();
  const {visibility, opacity} = parent.getComputedStyle(frameElement);
  return right <= 0 || bottom + parent.scrollY <= 0 || visibility == 'hidden' || opacity == 0;
};
if (self != top && location.protocol != 'about:' && isUnseen()) console.log('%3');
for (const [kind, use] of [['click', 'pressed'], ['input', 'written']])
  addEventListener(kind, event => event.isTrusted && console.log('%1' + use), {capture: true, passive: true});
addEventListener('click', ({isTrusted, target}) => {
  if (isTrusted) console.log('%2' + (target.closest('a[href], area[href]')?.href ?? ''));
}, {capture: true, passive: true});
)";

// The engine keeps what is written in fields for whoever comes back, but not what stands in an editor. That
// may be built only after its page has come, and often in a frame. The program keeps it: pictures in a few
// letters would fill the room that their site needs itself. Where nothing has been written, the text of the
// page holds: it may have been changed elsewhere meanwhile, and many pages save at once what stands there.
const QString kEditorScript = R"(
const editorsOf = page => [...page.querySelectorAll('body, body *')].flatMap(part =>
  part.contentDocument ? editorsOf(part.contentDocument) :
  part.isContentEditable && (part == page.body || !part.parentElement.isContentEditable) ? [part] : []);
const noteWriting = ({type, target}) => {  // scripts may write what a key stands for, but many keys write nothing
  type == 'input' ? target.isWritten = true : target.textBefore ??= target.innerHTML;
};
const hearWriting = page => ['input', 'keydown'].forEach(kind => page.addEventListener(kind, noteWriting, true));
hearWriting(self);
addEventListener('pagehide', () => {
  const texts = editorsOf(document).map(({isWritten, innerHTML, textBefore = innerHTML}) =>
    isWritten || innerHTML != textBefore ? innerHTML : null);
  if (texts.some(text => text !== null)) console.log('%1' + navigation.currentEntry.key + ' ' + JSON.stringify(texts));
});
const fill = texts => {
  const filling = setInterval(() => {
    const editors = editorsOf(document);
    if (editors.length < texts.length) return;
    clearInterval(filling);
    texts.forEach((text, place) => {
      if (text === null || editors[place].innerHTML == text) return;
      editors[place].innerHTML = text;
      editors[place].dispatchEvent(new Event('input', {bubbles: true}));
    });
  }, 50);
  setTimeout(() => clearInterval(filling), 5000);
};
addEventListener('DOMContentLoaded', () => {
  if (!isBack) return;
  const request = new XMLHttpRequest();
  request.open('GET', '%2:' + navigation.currentEntry.key);
  request.onload = () => fill(JSON.parse(request.responseText));
  request.send();
});
)";

// The engine keeps nothing of what is written in a form that wants no suggestions, as many do where letters
// are written. It makes none anyway. What pages hide there may hold only once.
const QString kKeepingScript = R"(
const keep = () => {
  const find = parts => document.querySelectorAll(parts);
  for (const field of find('form[autocomplete=off i] [type=hidden i]')) field.autocomplete = 'off';
  for (const part of find('[autocomplete=off i]:not([type=hidden i])')) part.removeAttribute('autocomplete');
};
addEventListener('DOMContentLoaded', keep);
new MutationObserver(keep).observe(document, {subtree: true, attributeFilter: ['autocomplete']});
)";

// Words that are chosen stay so when a finger touches them. Whoever clicks there wants to write on at that
// place, and the next letter would take the place of them all. An editor keeps a caret all the same: the
// engine may set none for a click on a picture.
const QString kCaretScript = R"(
const putCaret = ({button, detail, shiftKey, target}) => {
  if (detail == 2 && target.readOnly) setTimeout(() => target.select());  // the engine would choose nothing
  const chosen = (target.ownerDocument ?? target).getSelection();
  if (button || detail > 1 || shiftKey || chosen?.type != 'Range' || !target.matches?.(':read-write')) return;
  target.isContentEditable ? chosen.collapseToEnd() : chosen.removeAllRanges();
};
addEventListener('mousedown', putCaret, true);
// For a double click in a text the engine also asks for a menu. Editors would open their own, and that would
// take the keys.
const dropMenu = event => {
  if (event.button >= 0 || event.pointerType == 'touch') return;
  event.preventDefault();
  event.stopImmediatePropagation();
};
addEventListener('contextmenu', dropMenu, true);
// Editors also stand in frames whose address is a script, and there the engine runs none from here.
document.addEventListener('load', ({target: {contentDocument: page}}) => {
  if (!page) return;
  page.addEventListener('mousedown', putCaret, true);
  page.addEventListener('contextmenu', dropMenu, true);
  hearWriting(page);
}, true);
)";

// Addresses, numbers and passwords are held to be copied. The engine would choose the piece of them between
// two signs, an amount without its minus, and nothing of a link. Under the right button it would choose
// nothing.
const QString kWholeScript = R"(
const wholes = new RegExp([/(https?:\/\/|www\.)[!-~]*[\w/=&#+-]/, /\d{3,5}([ \xa0-]\d{2,5})+(?![:.@-]?\w)/,
                           /(?<![^\s(（:：¥￥$€])[-−－]\d[\d,.]*%?/, /\w[\w.@!#$%&*+^-]*[\w!#$%&*+^]/]
                              .map(({source}) => source).join('|'), 'gi');
// In what its page has zoomed, the engine tells places as they would be without that.
const zoomOf = part => !part.parentElement ? 1 :
  zoomOf(part.parentElement) * (part instanceof Element ? getComputedStyle(part).zoom : 1);
const isChosen = ({x, y}) => {
  const range = getSelection().rangeCount > 0 && getSelection().getRangeAt(0);
  const zoom = range && zoomOf(range.startContainer);
  return range && [...range.getClientRects()].some(({left, right, top, bottom}) =>
    left * zoom <= x && x <= right * zoom && top * zoom <= y && y <= bottom * zoom);
};
const chooseWord = event => {
  const chosen = getSelection(), place = document.caretRangeFromPoint(event.x, event.y);
  if (!place) return;
  chosen.collapse(place.startContainer, place.startOffset);
  // The caret goes to the nearer side of a letter, which may be the end of its word.
  chosen.modify('extend', 'backward', 'character');
  isChosen(event) ? chosen.collapseToStart() : chosen.collapseToEnd();
  chosen.modify('move', 'forward', 'character');
  chosen.modify('move', 'backward', 'word');
  chosen.modify('extend', 'forward', 'word');
};
const chooseWhole = () => {
  const chosen = getSelection(), {anchorNode: text, anchorOffset: place} = chosen;
  if (chosen.type != 'Range' || !(text instanceof Text)) return;
  for (const {0: whole, index} of text.data.matchAll(wholes)) {
    const end = index + whole.length;
    if (index <= place && place + `${chosen}`.length <= end) return chosen.setBaseAndExtent(text, index, text, end);
  }
};
// Where a frame stands in the page that is seen; a frame of another server isn't told.
const originOf = frame => {
  let x = 0, y = 0;
  for (; frame.frameElement; frame = frame.parent) {
    const box = frame.frameElement.getBoundingClientRect();
    x += box.x;
    y += box.y;
  }
  return frame == top ? {x, y} : null;
};
// Who holds a word and goes on from there chooses all up to the finger, whose place only the page tells that is
// seen.
const chooseFrom = held => (x, y) => {
  const origin = originOf(self), place = document.caretRangeFromPoint(x - origin.x, y - origin.y);
  if (!place) return;
  const {startContainer: first, startOffset: start, endContainer: last, endOffset: end} = held;
  const at = [place.startContainer, place.startOffset], side = held.comparePoint(...at);
  side < 0 ? getSelection().setBaseAndExtent(last, end, ...at) :
             getSelection().setBaseAndExtent(first, start, ...(side > 0 ? at : [last, end]));
};
let caret;
addEventListener('contextmenu', event => {
  const {pointerType} = event, chosen = getSelection();
  // Beside and below the text of a letter there is only the page around it.
  const target = event.target.matches?.('html') ? document.body : event.target;
  if (target != event.target) target.focus();
  caret = null;
  if (pointerType == 'mouse' && target.readOnly) {  // as a rule a number that is to be copied
    if (target.selectionStart == target.selectionEnd) target.select();
    return;
  }
  const isNew = pointerType == 'mouse' && !target.matches?.(':read-write') && !isChosen(event);
  if (isNew) chooseWord(event);
  const link = target.closest?.('a[href]');
  link && (isNew || !link.contains(chosen.anchorNode)) ? chosen.selectAllChildren(link) : chooseWhole();
  caret = target.isContentEditable && chosen.rangeCount > 0 && chosen.getRangeAt(0).cloneRange();
  const isPointedAt = `${chosen}`.trim() && (link || isChosen(event));
  if (isNew && !isPointedAt) chosen.removeAllRanges();
  if (!originOf(self) || pointerType != 'touch' || chosen.type != 'Range' || target.matches?.(':read-write')) return;
  top.chooseTo = chooseFrom(chosen.getRangeAt(0).cloneRange());
  console.log('%1');
}, true);
// Editors for phones put their caret at the beginning of what is held, and drop what has been chosen there.
addEventListener('contextmenu', ({defaultPrevented}) => {
  if (!caret || defaultPrevented) return;
  getSelection().removeAllRanges();
  getSelection().addRange(caret);
});
// A text without markup is copied as such. Spreadsheets and word processors would rather take the engine's, and
// find neither lines nor columns in it.
addEventListener('copy', event => {
  if (!document.querySelector('body > [data-plain]')) return;
  event.clipboardData.setData('text/plain', `${getSelection()}`);
  event.preventDefault();
}, true);
)";

// Where the keys are. In a list they are the page's only as long as one of its fields or buttons has them.
const QString kFocusScript = R"(
addEventListener('focusin', ({target}) => console.log('%1' + target.matches('button, input, select, textarea')));
addEventListener('focusout', () => console.log('%1false'));
addEventListener('keyup', ({key}) => {
  const part = document.activeElement, origin = originOf(self);
  if (key != 'Tab' || part == document.body || !origin) return;
  const {x, y, width, height} = part.getBoundingClientRect(), zoom = zoomOf(part);
  console.log('%2' + [origin.x + x, origin.y + y, width, height].map(side => side * zoom).join(' '));
}, true);
)";

// A double click is one click: a server that is slow to answer would take the same form twice. Many pages
// disable the button for that, and for good. Where nothing comes, the page stays, and is to send again.
const QString kSendingScript = R"(
const kMilliseconds = 500;
let latest, time, pressed;
addEventListener('click', event => {
  const button = event.target.closest?.('button, input');
  if (!['submit', 'image', 'button'].includes(button?.type)) return;
  pressed = {button, value: button.value, words: button.innerHTML};
  if (button.type == 'button') return;
  if (button == latest && event.timeStamp - time < kMilliseconds) return event.preventDefault();
  latest = button;
  time = event.timeStamp;
}, true);
function letSendAgain() {
  const {button, value, words} = pressed ?? {};
  if (!button?.disabled) return;
  button.disabled = false;
  button.value = value;
  button.innerHTML = words;
}
)";

// The engine fits a picture that a link leads to into the pixels of its screen, which are more than the
// points of a zoomed page. A click shows the picture in its own size, and is to lead to what was clicked.
const QString kPictureScript = R"(
if (/^image\/(?!svg)/.test(document.contentType)) {
  const fitting = new CSSStyleSheet();
  fitting.replaceSync('img:not([style*=zoom-out]) {width: auto; height: auto; max-width: 100%; max-height: 100vh}');
  document.adoptedStyleSheets = [fitting];
  addEventListener('click', ({target, offsetX, offsetY}) => {
    const {width, height} = target;
    setTimeout(() => scrollTo(offsetX / width * target.width - innerWidth / 2,
                              offsetY / height * target.height - innerHeight / 2));
  }, true);
}
)";

// Where a page listens to the wheel, that would turn the arrows of a field for numbers instead of moving the
// page, and so change what has been written. Phones have no such arrows.
const QString kNumberScript = R"(
const noArrows = new CSSStyleSheet();
noArrows.replaceSync('::-webkit-inner-spin-button {display: none !important}');
document.adoptedStyleSheets = [...document.adoptedStyleSheets, noArrows];
)";

// The engine takes years of six digits, and so the month for a part of one where a date is written at a go.
// With an end from the beginning, the arrows would start there and not at this year. The field would shrink.
const QString kYearScript = R"(
const latestDates = {date: '9999-12-31', 'datetime-local': '9999-12-31T23:59', month: '9999-12', week: '9999-W52'};
addEventListener('keydown', ({key, target}) => {
  if (!/^\d$/.test(key) || !latestDates[target.type] || target.max) return;
  target.style.minWidth = getComputedStyle(target).width;
  target.max = latestDates[target.type];
}, true);
)";

// A page that asks whether it may be left would get no for an answer. Only who listens first can keep it from
// asking.
const QString kLeavingScript =
    "addEventListener('beforeunload', event => event.isTrusted && event.stopImmediatePropagation())";

// The engine wants the files at once, too. So a field for them is kept from its click until the user has
// chosen, and then clicked again. That has to follow a key of his, for which one stands that no keyboard has.
const QString kFilesScript = R"(
let waiting, isAnswered = false;
addEventListener('click', event => {
  const field = event.composedPath()[0];
  if (isAnswered || !(field instanceof HTMLInputElement) || field.type != 'file') return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (!navigator.userActivation.isActive) return;
  waiting = field;
  console.log('%1' + field.multiple);
}, true);
addEventListener('keydown', event => {
  if (event.key != 'F24') return;
  event.preventDefault();
  event.stopImmediatePropagation();
  isAnswered = true;
  waiting?.click();
  isAnswered = false;
}, true);
)";

// A field that a script has made for one choice, and put into no page, tells nobody there of its click.
const QString kLooseFieldScript = R"((() => {
  const {click} = HTMLElement.prototype;
  HTMLInputElement.prototype.click = function () {
    const root = this.getRootNode();
    const isLoose = this.type == 'file' && !this.isConnected && root instanceof Element;
    if (isLoose) document.documentElement.append(root);
    click.call(this);
    if (isLoose) root.remove();
  };
})())";

// The engine wants the answers to a page's questions at once, on the main thread. A request that the script
// waits for leaves that free meanwhile. Pages change what they find, so the script keeps what it needs.
const QString kDialogScript = R"((() => {
  const Request = XMLHttpRequest, {open, send} = Request.prototype;
  const ask = (...question) => {
    try {
      const request = new Request();
      open.call(request, 'GET', '%1:%2?' + encodeURIComponent(JSON.stringify(question)), false);
      send.call(request);
      return request.responseText;
    } catch {
      return null;
    }
  };
  window.alert = (text = '') => void ask(0, `${text}`);
  window.confirm = (text = '') => ask(1, `${text}`) !== null;
  window.prompt = (text = '', proposal = '') => ask(2, `${text}`, `${proposal}`);
})())";

// The engine refuses pages the newer way to copy, and allows the older one after a click.
const QString kCopyScript = R"((() => {
  if (!window.Clipboard) return;
  Clipboard.prototype.writeText = async text => {
    const copy = event => {
      event.clipboardData.setData('text/plain', text);
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener('copy', copy, true);
    const isCopied = document.execCommand('copy');
    removeEventListener('copy', copy, true);
    if (!isCopied) throw new DOMException('Write permission denied.', 'NotAllowedError');
  };
})())";

// The engine tells pages of the desktop. Those that go by the width of the screen would be as large as that.
const QString kScreenScript = R"((() => {
  const screen = {width: %1, availWidth: %1, height: %2, availHeight: %2};
  for (const name in screen) Object.defineProperty(Screen.prototype, name, {get: () => screen[name]});
})())";

// A window loads in the place of its page, which may open it in a click and know its address only later.
const QString kWindowScript = R"((() => {
  const openAt = window.open, {log} = console;
  if (self == top) window.close = () => log('%1');
  const go = address => {
    log('%2');
    location.href = address;
  };
  const place = {assign: go, replace: go, set href(address) { go(address); }};
  const later = {close() {}, focus() {}, get location() { return place; }, set location(address) { go(address); }};
  window.open = (address = '', ...more) => {
    if (`${address}`.startsWith('blob:')) {
      go(address);  // which nobody else may
    } else if (address != '' && address != 'about:blank') {
      return openAt.call(window, address, ...more);
    }
    return later;
  };
  // Only the address of a new window is known here, and not what a form has sent to it.
  // Frames may know others by a name that stands in another of them. Pages of other servers don't tell theirs.
  const isFrame = (name, page = top) => {
    try {
      return [...page.document.querySelectorAll('frame, iframe')].some(part =>
        part.name == name || isFrame(name, part.contentWindow));
    } catch {
      return page == top;
    }
  };
  const isWindow = name => /^_blank$/i.test(name) || (!/^(_self|_parent|_top|)$/i.test(name) && !isFrame(name));
  const stay = (part, attribute = 'target', usual = '') => {
    if (!isWindow(part?.getAttribute(attribute) ?? usual)) return;
    part.setAttribute(attribute, '_top');
    log('%2');
  };
  const stayWithForm = form => stay(form, 'target', document.querySelector('base[target]')?.target);
  addEventListener('submit', event => {
    stayWithForm(event.target);
    stay(event.submitter, 'formtarget');
  }, true);
  const {submit} = HTMLFormElement.prototype;
  HTMLFormElement.prototype.submit = function () {
    stayWithForm(this);
    submit.call(this);
  };
})())";

WebNavigationType typeOf(QWebEnginePage::NavigationType type) {
  switch (type) {
    case QWebEnginePage::NavigationTypeLinkClicked:
      return WebNavigationType::kLinkClicked;
    case QWebEnginePage::NavigationTypeFormSubmitted:
      return WebNavigationType::kFormSubmitted;
    case QWebEnginePage::NavigationTypeBackForward:
      return WebNavigationType::kBackForward;
    case QWebEnginePage::NavigationTypeReload:
      return WebNavigationType::kReload;
    default:
      return WebNavigationType::kOther;
  }
}

// Many servers send a name in the two bytes a character of GBK, each of which the engine takes for a letter.
// Western names have theirs among plain ones, and seldom two together.
QString withCharacters(const QString& name) {
  static const QRegularExpression bytes(
      R"(^(?=.*[\xa1-\xff]{4})([\x00-\x7f]|[\x81-\xfe][\x40-\x7e\x80-\xfe])*$)");
  return bytes.match(name).hasMatch() ? QString(QStringDecoder("GBK")(name.toLatin1())) : name;
}

// What a program on the server makes is often named after that, "view.do" or just "17". Only its type tells
// then what opens it.
QString nameOf(const QWebEngineDownloadRequest& file) {
  static const QStringList programs{"", "action", "ashx", "asp", "aspx", "cgi", "do", "jsp", "php"};
  const QString name = withCharacters(file.suggestedFileName());
  const QString ending = QMimeDatabase().mimeTypeForName(file.mimeType()).preferredSuffix();
  const bool isOfProgram = programs.contains(QFileInfo(name).suffix().toLower());
  return isOfProgram && !ending.isEmpty() ? name + '.' + ending : name;
}

// The engine knows its own authorities alone, and many organisations have one that only the desktop trusts.
// To read all of those takes a moment, and a page may have many pictures from one server.
bool isTrustedByDesktop(const QWebEngineCertificateError& error) {
  if (error.type() != QWebEngineCertificateError::CertificateAuthorityInvalid) return false;
  static QHash<std::pair<QString, QByteArray>, bool> answers;
  const QList<QSslCertificate> chain = error.certificateChain();
  const std::pair server(error.url().host(), chain.value(0).digest(QCryptographicHash::Sha256));
  if (!answers.contains(server)) answers[server] = QSslCertificate::verify(chain, server.first).isEmpty();
  return answers[server];
}

void inject(QWebEngineScriptCollection& scripts, const QString& source, QWebEngineScript::InjectionPoint when,
            QWebEngineScript::ScriptWorldId world = QWebEngineScript::ApplicationWorld) {
  QWebEngineScript script;
  script.setSourceCode(source);
  script.setWorldId(world);
  script.setInjectionPoint(when);
  script.setRunsOnSubFrames(true);
  scripts.insert(script);
}

void reply(QWebEngineUrlRequestJob& job, const QString& answer) {
  auto* const text = new QBuffer(&job);
  text->setData(answer.toUtf8());
  text->open(QIODevice::ReadOnly);
  job.reply("text/plain", text);
}

}  // namespace

struct EnginePage::Dialog : WebDialog {
  Dialog(const QJsonArray& question, QWebEngineUrlRequestJob& job)
      : WebDialog{Kind(std::clamp<int>(question[0].toInt(), kAlert, kPrompt)),
                  job.initiator().host(),
                  question[1].toString(),
                  question[2].toString(),
                  {}},
        job_(&job) {}
  ~Dialog() { end(); }

  void end() {
    QWebEngineUrlRequestJob* const job = std::exchange(job_, nullptr);
    if (!job) return;
    if (!answer) return job->fail(QWebEngineUrlRequestJob::RequestDenied);
    reply(*job, *answer);
  }

 private:
  QPointer<QWebEngineUrlRequestJob> job_;
};

// A frame that a page makes and writes at once has the profile's scripts from its beginning. Those of the
// page come to it later, often too late.
void EnginePage::prepare(QWebEngineProfile& profile) {
  editors_.clear();
  QWebEngineScriptCollection& scripts = *profile.scripts();
  // One script, as the engine runs several in any order.
  const QStringList inEachFrame{kLastingScript,
                                kLeavingScript,
                                kPictureScript,
                                kDragScript.arg(kDragMark),
                                kUseScript.arg(kUseMark, kLinkMark, kUnseenMark),
                                kEditorScript.arg(kEditorMark, kDialogScheme),
                                kKeepingScript,
                                kCaretScript,
                                kWholeScript.arg(kHeldMark),
                                kFocusScript.arg(kFocusMark, kReachedMark),
                                kYearScript,
                                kSendingScript,
                                kFilesScript.arg(kFilesMark)};
  inject(scripts, inEachFrame.join(";\n"), QWebEngineScript::DocumentCreation);
  inject(scripts, kLooseFieldScript, QWebEngineScript::DocumentCreation, QWebEngineScript::MainWorld);
  inject(scripts, kScreenScript.arg(WebPage::kScreenWidth).arg(WebPage::kScreenHeight),
         QWebEngineScript::DocumentCreation, QWebEngineScript::MainWorld);
  inject(scripts, kCopyScript, QWebEngineScript::DocumentCreation, QWebEngineScript::MainWorld);
  inject(scripts, kWindowScript.arg(kCloseMark, kOpenMark), QWebEngineScript::DocumentCreation,
         QWebEngineScript::MainWorld);
  inject(scripts, kNumberScript, QWebEngineScript::DocumentReady);
  inject(scripts, kScript.arg(kHeightMark, kListMark, kFrameMark), QWebEngineScript::DocumentReady);
}

EnginePage::EnginePage(QWebEngineProfile* profile, WebPage::Receiver receiver, QObject* parent)
    : QWebEnginePage(profile, parent),
      receiver_(std::move(receiver)),
      name_(QUuid::createUuid().toString(QUuid::Id128)) {
  pages_.insert(name_, this);
  settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
  settings()->setAttribute(QWebEngineSettings::ShowScrollBars, false);
  settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
  settings()->setFontFamily(QWebEngineSettings::StandardFont, "Noto Sans CJK SC");
  // Of texts that don't tell theirs. The engine itself finds out older ones, but not this.
  settings()->setDefaultTextEncoding("UTF-8");

  inject(scripts(), kDialogScript.arg(kDialogScheme, name_), QWebEngineScript::DocumentCreation,
         QWebEngineScript::MainWorld);

  connect(this, &QWebEnginePage::loadingChanged, this, &EnginePage::follow);
  // The engine lets nothing be loaded before all have heard of it.
  connect(this, &QWebEnginePage::renderProcessTerminated, this, &EnginePage::reopen, Qt::QueuedConnection);
  // Unanswered, the first would try an empty name again and again, and the page would wait for the second for
  // good.
  connect(this, &QWebEnginePage::authenticationRequired, this,
          [](const QUrl&, QAuthenticator* login) { *login = QAuthenticator(); });
  // As in the program's other requests, a proxy gets the login that the desktop has for it, and where that is
  // wrong, the load ends.
  connect(this, &QWebEnginePage::proxyAuthenticationRequired, this,
          [this](const QUrl& url, QAuthenticator* login, const QString&) {
            const QNetworkProxy proxy = QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(url)).value(0);
            *login = QAuthenticator();
            if (std::exchange(hasLoggedIn_, true) || proxy.user().isEmpty()) return;
            login->setUser(proxy.user());
            login->setPassword(proxy.password());
          });
  connect(this, &QWebEnginePage::certificateError, this, [](QWebEngineCertificateError error) {
    if (isTrustedByDesktop(error)) error.acceptCertificate();
  });
  connect(this, &QWebEnginePage::featurePermissionRequested, this, [this](const QUrl& page, Feature feature) {
    setFeaturePermission(page, feature, PermissionDeniedByUser);
  });
  connect(this, &QWebEnginePage::contentsSizeChanged, this, [this] {
    runJavaScript("window.watchHeight && (watchHeight(), tellHeight())", QWebEngineScript::ApplicationWorld);
  });
  connect(this, &QWebEnginePage::newWindowRequested, this, [this](QWebEngineNewWindowRequest& request) {
    // What is loaded from here has the program's rights, not the page's.
    const QUrl url = request.requestedUrl();
    const auto type = request.isUserInitiated() ? WebNavigationType::kLinkClicked : WebNavigationType::kOther;
    receiver_.ledOnBeside();
    if (!receiver_.shouldLoad(url, type) || (url.scheme() != "http" && url.scheme() != "https")) return;
    allowed_ = url;
    openers_ += place();
    QMetaObject::invokeMethod(
        this, [this, url] { load(url); }, Qt::QueuedConnection);
  });
}

EnginePage::~EnginePage() {
  endDialog();
  pages_.remove(name_);
}

void EnginePage::hear(QWebEngineUrlRequestJob& question) {
  if (const QString* const texts = editors_.object(question.requestUrl().path()))
    return reply(question, *texts);
  EnginePage* const page = pages_.value(question.requestUrl().path());
  if (!page || !page->dialog_.expired() || page->dialogsLeft_ == 0)
    return question.fail(QWebEngineUrlRequestJob::RequestDenied);
  --page->dialogsLeft_;
  const QByteArray words = question.requestUrl().query(QUrl::FullyDecoded).toUtf8();
  const auto dialog = std::make_shared<Dialog>(QJsonDocument::fromJson(words).array(), question);
  page->dialog_ = dialog;
  page->receiver_.asked(dialog);
}

void EnginePage::endDialog() {
  if (const auto dialog = std::exchange(dialog_, {}).lock()) dialog->end();
}

void EnginePage::give(const QStringList& files) {
  chosen_ = files;
  auto* const view = static_cast<HiddenView*>(QWebEngineView::forPage(this));
  for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    QKeyEvent key(type, Qt::Key_F24, Qt::NoModifier);
    view->send(key);
  }
}

bool EnginePage::acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) {
  if (url.isLocalFile()) return false;
  // To the engine a page that leads on by a script is a clicked link. The program's own HTML runs none.
  const bool isLink = url == link_ || !url.scheme().startsWith("http") || this->url().scheme() == "data";
  if (type == NavigationTypeLinkClicked && !isLink) type = NavigationTypeOther;
  // The engine would hand any other address to the desktop.
  const bool isForEngine = QStringList{"http", "https", "about", "data", "blob"}.contains(url.scheme());
  if (!isMainFrame) receiver_.ledOnBeside();
  if (!isMainFrame && type == NavigationTypeFormSubmitted) receiver_.sentInFrame();
  if (type == NavigationTypeBackForward) {
    isFrameBack_ = !isMainFrame && isToRefused_;
    if (isMainFrame) hasOldAnswer_ = false;
  }
  if (!isMainFrame && type != NavigationTypeLinkClicked) return isForEngine;
  // That is how the program's own HTML arrives. Pages can't go to such an address, only back to it.
  const bool isByPage = type == NavigationTypeLinkClicked || type == NavigationTypeBackForward;
  if (url.scheme() == "data" && !isByPage) return true;
  if (std::exchange(allowed_, {}) == url) return true;
  // Many pages send a letter to a frame that nobody sees. What has been answered there comes back with the
  // page, and would lead it on once more, to a login for example.
  if (hasOldAnswer_ && typeOf(type) == WebNavigationType::kOther) return false;
  return receiver_.shouldLoad(url, typeOf(type)) && isForEngine;
}

// A page that sends files by itself gets none onto the disk.
void EnginePage::take(QWebEngineDownloadRequest& file) {
  if (const auto page = std::exchange(asked_, {})) page->fetch(file);
}

void EnginePage::fetch(QWebEngineDownloadRequest& file) {
  const QString path = receiver_.placeForFile(nameOf(file));
  if (path.isEmpty()) return file.cancel();
  file.setDownloadDirectory(QFileInfo(path).path());
  file.setDownloadFileName(QFileInfo(path).fileName());
  connect(&file, &QWebEngineDownloadRequest::isFinishedChanged, this, [this, &file, path] {
    if (file.state() != QWebEngineDownloadRequest::DownloadCompleted) return;
    receiver_.ended(WebError{.isCancelled = true});
    receiver_.fetched(path);
  });
  // The engine would go on by itself, and tell nobody when it doesn't get there.
  connect(&file, &QWebEngineDownloadRequest::interruptReasonChanged, this, [this, &file] {
    const QString reason = file.interruptReasonString();
    file.disconnect(this);
    file.cancel();
    receiver_.ended(WebError{.text = reason});
  });
  connect(this, &QObject::destroyed, &file, [this, &file] {
    file.disconnect(this);
    file.cancel();
  });
  file.accept();
  receiver_.started();  // for the engine the load has ended, for the reader it goes on
}

void EnginePage::javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int,
                                          const QString&) {
  if (message.startsWith(kFilesMark) && std::exchange(mayChoose_, false))
    receiver_.wantsFiles(message.endsWith("true"));
  if (message.startsWith(kDragMark)) receiver_.takesDrag(message.endsWith("true"));
  if (message == kHeldMark) receiver_.held();
  if (message == kUnseenMark) hasOldAnswer_ = isFrameBack_;
  if (message.startsWith(kEditorMark)) {
    const qsizetype end = message.indexOf(' ', kEditorMark.size());
    const QString place = message.mid(kEditorMark.size(), end - kEditorMark.size());
    editors_.insert(place, new QString(message.mid(end)), message.size());
  }
  if (message.startsWith(kFrameMark)) {
    // Of a way back that only a frame has gone, the engine tells nothing.
    if (std::exchange(isReturning_, false)) receiver_.ended(std::nullopt);
    if (message.endsWith("true")) receiver_.refusedInFrame();
  }
  if (message.startsWith(kListMark)) receiver_.unfolded(message.endsWith("true"));
  if (message.startsWith(kFocusMark)) receiver_.focused(message.endsWith("true"));
  if (message.startsWith(kReachedMark)) {
    const QStringList place = message.mid(kReachedMark.size()).split(' ');
    receiver_.reached({place.value(0).toDouble(), place.value(1).toDouble(), place.value(2).toDouble(),
                       place.value(3).toDouble()});
  }
  if (message.startsWith(kLinkMark)) link_ = message.mid(kLinkMark.size());
  if (message == kUseMark + "read") countForgotten();
  if (message.startsWith(kUseMark))
    receiver_.used(message.endsWith("written")   ? WebUse::kWritten
                   : message.endsWith("pressed") ? WebUse::kPressed
                                                 : WebUse::kRead);
  if (message == kOpenMark) openers_ += place();
  if (message == kCloseMark) closeWindow();
  if (!message.startsWith(kHeightMark)) return;
  receiver_.measured(message.mid(kHeightMark.size()).toUInt());
  if (!std::exchange(mayStillCome_, false)) return;
  isError_ = asksForLogin_ = false;
  receiver_.ended(std::nullopt);
}

void EnginePage::follow(const QWebEngineLoadingInfo& load) {
  endMeasuring();
  mayStillCome_ = isReturning_ = false;
  if (load.status() == QWebEngineLoadingInfo::LoadStartedStatus) {
    hasLoggedIn_ = false;
    left_ = history()->currentItemIndex();
    leftSince_ = history()->currentItem().lastVisited();
    return receiver_.started();
  }
  if (load.errorCode() == kNotKept && goPast(load.url())) return;
  passed_.reset();
  // A server's own page about an error is a page like any other.
  const bool hasFailed = load.status() != QWebEngineLoadingInfo::LoadSucceededStatus;
  const bool isError = hasFailed && load.errorDomain() == QWebEngineLoadingInfo::HttpStatusCodeDomain;
  if (hasFailed && !isError) {
    // The engine can take the late end of a refused load for that of the next one. It then names no error,
    // goes on loading, and tells nothing more: the page's first height is the sign that it has come.
    mayStillCome_ = load.errorCode() == 0;
    const bool isCancelled = load.status() == QWebEngineLoadingInfo::LoadStoppedStatus ||
                             load.errorCode() == kAborted || mayStillCome_;
    if (!isCancelled)
      runJavaScript("window.letSendAgain && letSendAgain()", QWebEngineScript::ApplicationWorld);
    return receiver_.ended(WebError{isCancelled, load.errorString()});
  }
  isError_ = isError;
  asksForLogin_ = false;
  measuring_ = std::make_shared<char>();
  // The answer also comes, empty, while the page is being destroyed.
  runJavaScript("window.watchHeight ? (watchHeight(), [contentHeight(), asksForLogin()]) : [0, false]",
                QWebEngineScript::ApplicationWorld,
                [this, measuring = std::weak_ptr(measuring_)](const QVariant& answer) {
                  if (measuring.expired()) return;
                  const QVariantList page = answer.toList();
                  asksForLogin_ = page.value(1).toBool();
                  if (!page.isEmpty()) receiver_.measured(page.first().toDouble());
                  endMeasuring();
                });
}

int EnginePage::place() const { return history()->currentItemIndex() + forgotten_; }

// The engine forgets what had been written in a page when its server answers something else in its place.
// That answer it keeps, and would show it again.
QByteArray EnginePage::returnTo(int place) {
  isReturning_ = isToRefused_ = true;
  history()->goToItem(history()->itemAt(place - forgotten_));
  return way();
}

QByteArray EnginePage::way() const {
  QByteArray way;
  QDataStream out(&way, QIODevice::WriteOnly);
  out << *history();
  return way;
}

void EnginePage::returnAgain(const QByteArray& way) {
  isToRefused_ = true;
  isFrameBack_ = hasOldAnswer_ = false;
  QDataStream in(way);
  in >> *history();
  fetchedAnew_ = history()->currentItem().url();
}

// A page whose process has ended, for want of memory as a rule, would stand there and answer nobody. It comes
// again with what has been written in its fields, but only once for each time that its reader does something.
void EnginePage::reopen() {
  endMeasuring();
  if (!std::exchange(mayReopen_, false)) return receiver_.ended(WebError{.text = "The page has crashed"});
  QDataStream in(way());
  in >> *history();
}

// The engine keeps fifty pages. For one more, all others move down by a place.
void EnginePage::countForgotten() {
  const int shown = history()->currentItemIndex();
  if (shown > 0 && shown == left_ && history()->itemAt(shown - 1).lastVisited() == leftSince_) ++forgotten_;
}

// A window stands in the place of the page that has opened it, which its reader is to see again.
void EnginePage::closeWindow() {
  while (!openers_.isEmpty() && openers_.last() >= place()) openers_.removeLast();
  // What the program's own HTML has led to stands in its place.
  if (openers_.isEmpty() && history()->itemAt(0).url().scheme() == "data") openers_ += 0;
  if (!openers_.isEmpty()) history()->goToItem(history()->itemAt(openers_.takeLast() - forgotten_));
}

// What a server has answered to a form can't be shown again where it lets nobody keep it, and to send the
// form again might order twice. So the way back leads to the page before that.
bool EnginePage::goPast(const QUrl& url) {
  int place = passed_.value_or(history()->currentItemIndex()) - 1;
  while (place > 0 && history()->itemAt(place).url() != url) --place;
  if (place <= 0) return false;
  passed_ = place;
  QMetaObject::invokeMethod(
      this, [this, place] { history()->goToItem(history()->itemAt(place - 1)); }, Qt::QueuedConnection);
  return true;
}

// A page that hangs, dies or goes elsewhere meanwhile never tells its height.
void EnginePage::endMeasuring() {
  if (std::exchange(measuring_, nullptr)) receiver_.ended(std::nullopt);
}
