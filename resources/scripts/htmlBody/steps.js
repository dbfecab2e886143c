// Fits a text that was written for paper or for wide windows into a narrow page. All scripts of this folder are
// one. It runs again when pictures come late, which a constant outside the functions would prevent.

// Whatever one of them can't take leaves the others their work.
if (location.protocol == 'data:') {
  const steps = [
    lowerNames, tellIndents, showSigns, placePictures, numberPoints, makeTables, holdColumns, holdSlices,
    fitBars, fitPosters, fitBoxes, fitHeadings, fitPrints, fitIndents, clearTexts, fitTables, showFilledIn,
    fitAreas, growLines, alignLines, keepOptionsWhole, growFields, lengthenPage, leadWithin, leadToFilms];
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      console.error(error);
    }
  }
}
