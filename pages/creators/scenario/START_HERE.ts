// Old links may still lead here. Every scenario begins on the page that asks how to write it.
location.replace(new URL(`../../scenario.html${location.search}${location.hash}`, location.href));
