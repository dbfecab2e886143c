#!/bin/sh
# Makes pinyin_letters.inc: the first letter of the reading of each character from U+4E00 to U+9FA6, surnames as names
# are read. "{" stands for the few without a reading. Needs uconv (icu-devtools) and python3.
cd "$(dirname "$0")" || exit 1
python3 -c 'print("\n".join(map(chr, range(0x4E00, 0x9FA7))))' |
  uconv -f utf8 -t utf8 -x 'Han-Latin/Names; Latin-ASCII' |
  sed 's/^\([a-z]\).*/\1/; t; s/.*/{/' | tr -d '\n' | fold -w 100 | sed 's/.*/"&"/' > pinyin_letters.inc
echo >> pinyin_letters.inc
