// The links within a picture shrink with it.
function fitAreas() {
  for (const picture of document.querySelectorAll('img[usemap]')) {
    const scale = picture.clientWidth / (picture.getAttribute('width') || picture.naturalWidth);
    if (!(scale < 1)) continue;
    for (const area of document.querySelectorAll(`map[name="${CSS.escape(picture.useMap.slice(1))}"] area`)) {
      area.dataset.coords ??= area.coords;
      area.coords = area.dataset.coords.split(',').map(place => place * scale).join();
    }
  }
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
    if (address) link.href = address;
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
