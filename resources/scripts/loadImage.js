// The pictures of an announcement. Each is named "cid:" and its file id; until it is shown it lies in a link
// to that name, which is how the screen hears of a tap.

function imagesNamed(name) {
  return [...document.querySelectorAll('img')].filter(image => image.getAttribute('name') === name);
}

function linkAround(image) {
  return image.parentElement.matches('a[data-picture]') ? image.parentElement : null;
}

function setNameForImages() {
  for (const image of document.querySelectorAll('img[src^="cid:" i]')) {
    image.setAttribute('name', image.getAttribute('src').toLowerCase());
  }
}

function renameSizes(name, from, to) {
  for (const image of imagesNamed(name)) {
    for (const size of ['width', 'height', 'style']) {
      if (!image.hasAttribute(from + size)) continue;
      image.setAttribute(to + size, image.getAttribute(from + size));
      image.removeAttribute(from + size);
    }
  }
}

// What stands in for a picture is shown in a size of its own. It lies in the link also when the picture has been
// shown before, and its file has gone since.
function hideImageSize(name) {
  renameSizes(name, '', 'data-');
  for (const image of imagesNamed(name)) {
    if (linkAround(image)) continue;
    const link = document.createElement('a');
    link.setAttribute('data-picture', '');
    link.setAttribute('href', name);
    image.replaceWith(link);
    link.append(image);
  }
}

function showImageSize(name) { renameSizes(name, 'data-', ''); }

// What a picture is shows only when it has come, and the page has been fitted before that.
function setImageSrcByName(name, source) {
  for (const image of imagesNamed(name)) {
    image.onload = () => keepPointsDrawnOut(image, (property, value) => hold(image, property, value));
    image.setAttribute('src', source);
  }
}

function removeImageHrefByName(name) {
  for (const image of imagesNamed(name)) linkAround(image)?.replaceWith(image);
}

// A picture that the announcement has no file for will never come.
function checkImage(names) {
  const known = names.split('|');
  for (const image of document.querySelectorAll('img[name^="cid:"]')) {
    if (!known.includes(image.getAttribute('name'))) image.style.display = 'none';
  }
}
