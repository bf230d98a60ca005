import "./story-banner.css";
import { storyPicture } from "../../chat-ui/story-picture";
import { icon } from "../../chat-ui/ui-components";
import { assetAddress } from "../../kit/address";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";

/** A button with the picture of the current scene, which leads to a tool. */
export const storyBanner = ({ model }: RpChatApp, route: string, title: MarkupValue, text: MarkupValue): Markup =>
  html`<button type="button" class="tile story-banner" data-route="${route}">
    <img src="${storyPicture(model.data.art) || assetAddress("royal-banquet.webp")}" alt="Current scene"
      decoding="async">
    <span class="on-picture"><span><strong>${title}</strong><small>${text}</small></span>${icon("arrow")}</span>
  </button>`;
