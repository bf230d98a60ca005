import { html } from "../../kit/html";

/**
 * A filter that makes a host's own pictures match the icons: a little less colour and light, and a plum wash that thins
 * towards the bottom. Transparent parts stay transparent. The icons themselves already have these colours.
 */
export const glaze = html`<svg class="sor-icon-glaze" width="0" height="0" aria-hidden="true">
  <defs>
    <filter id="sor-shared-purple-glaze" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
      <feColorMatrix type="saturate" values="0.76"/>
      <feComponentTransfer result="toned">
        <feFuncR type="linear" slope="0.9"/>
        <feFuncG type="linear" slope="0.9"/>
        <feFuncB type="linear" slope="0.9"/>
      </feComponentTransfer>
      <feImage result="wash" preserveAspectRatio="none"
        href="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='8' height='64' viewBox='0 0 8 64' preserveAspectRatio='none'%3E%3ClinearGradient id='w' x2='0' y2='1'%3E%3Cstop stop-color='%23362044' stop-opacity='.54'/%3E%3Cstop offset='.5' stop-color='%23654380' stop-opacity='.32'/%3E%3Cstop offset='1' stop-color='%2379559b' stop-opacity='.16'/%3E%3C/linearGradient%3E%3Crect width='8' height='64' fill='url(%23w)'/%3E%3C/svg%3E"/>
      <feComposite in="wash" in2="toned" operator="atop"/>
    </filter>
  </defs>
</svg>`;
