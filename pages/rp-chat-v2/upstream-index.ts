// Old links may still lead here. The RP chat is on the page beside this one.
location.replace(new URL(`index.html${location.search}${location.hash}`, location.href));
