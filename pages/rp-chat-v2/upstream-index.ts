// An address from before: the RP chat moved to the page beside it.
location.replace(new URL(`index.html${location.search}${location.hash}`, location.href));
