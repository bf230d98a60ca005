/*
 * Composes a sunset island as one SVG string, working from sky and sea to the house, the beach and
 * the animals. Paint order does the hiding: the sea is added after the sun, and the door after the
 * porch posts. Apart from the full-width layers, positions are fixed numbers.
 */
import { circle, glow, mist, path, rect, times } from "../../kit/draw.js";
import { glitter, gulls, sky, tree } from "../../kit/nature.js";
import { figure, wolf } from "../../kit/people.js";

/**
 * The sun's circle reaches down to 318 + 52 = 370, but the sea starts at 352 and covers the lowest
 * 18 units, which makes it look half set. Moving the sea rectangle before the sun would undo that.
 * The five posts start at x 722 to 834, and the door hides the lower part of the middle one at
 * 778.
 */
export default (w, h) =>
  sky(w, h, ["#3b5f94", "#c98aa0", "#ffc98c", "#ffe9b8"]) +
  glow(300, 330, 420, "#fff0b8", 0.8) +
  circle(300, 318, 52, "#fff7d8") +
  mist({ y: 40, w, h: 260, color: "#fff0e0", strength: 0.5, seed: 5 }) +
  rect(0, 352, w, h, ["#f0b49a", "#4a7aa0", "#27507a"]) +
  glitter(300, 358, 150, 150, "#fff6d0") +
  path("M0 354V322Q50 286 96 310Q136 292 168 322Q214 332 262 354Z", "#9a7aa0") +
  path("M420 600Q480 440 600 380Q760 320 960 330V600Z", ["#7d8a5c", "#3c4f3e"]) +
  tree(640, 392, 190, "#3d2c2c", { seed: 3, leaves: ["#5c7044", "#44583c", "#7e8c50"], depth: 7 }) +
  tree(900, 372, 250, "#3d2c2c", { seed: 9, leaves: ["#5c7044", "#3c5038", "#7e8c50"], depth: 7 }) +
  rect(716, 300, 130, 74, ["#f3e2cc", "#b99a86"]) +
  path("M700 304L781 262L862 304Z", "#a8583c") +
  times(5, (i) => rect(722 + i * 28, 304, 8, 70, "#fff4e2")) +
  rect(770, 326, 24, 48, "#ffdf9a") +
  glow(782, 350, 90, "#ffcf7a", 0.7) +
  path("M0 600V548Q200 500 420 520Q520 528 620 600Z", ["#f6d9ac", "#c99a7c"]) +
  path("M760 376Q690 430 640 450Q560 490 470 560H540Q640 500 700 462Q770 420 790 376Z", "#f0d6a8") +
  figure(590, 500, 132, "gown", ["#f0b445", "#b3691c"], { hair: "#8a4420", wear: ["hair"], rim: "#ffe6a0" }) +
  wolf(500, 530, 62, "#3d3440", { eye: "#ffe08a", flip: true }) +
  wolf(770, 500, 50, "#574650", { eye: "#ffe08a", flip: true }) +
  path("M120 566l90 -16l20 10l-86 18Z", "#6b4436") +
  gulls(
    [
      [430, 150, 1],
      [480, 130, 0.8],
      [130, 200, 0.9],
    ],
    "#5a4460",
  );
