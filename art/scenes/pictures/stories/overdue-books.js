/*
 * Sets a sleeping dragon in a vaulted library, as one SVG string. The hall call takes two
 * callbacks that return markup for its far end and its sides. The dragon, the book piles and the
 * figure are then painted over the hall.
 */
import { glow, rimLit } from "../../kit/draw.js";
import { hall } from "../../kit/hall.js";
import { lantern } from "../../kit/lamps.js";
import { embers } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { shelves } from "../../kit/places.js";
import { books, sleepingDragon } from "../../kit/props.js";

export default (w, h) =>
  hall({
    w,
    h,
    eye: 320,
    arches: 5,
    drop: 230,
    tall: 640,
    wide: 900,
    shrink: 0.7,
    point: 0.2,
    far: "#a86a44",
    near: "#2a1420",
    floor: ["#b5764a", "#5a2f2c", "#24121c"],
    tiles: false,
    // Takes box.x as the middle and box.floor as the bottom, so the shelves fill the whole box.
    end: (box) =>
      shelves(box.x - box.w / 2, box.floor - box.h, box.w, box.h, { rows: 8, seed: 5, wood: "#6b4030", thick: 2 }) +
      glow(box.x, box.floor - box.h * 0.4, box.w, "#ffcf8a", 0.8),
    // The side shelves lie from 0.525 to 0.695 of box.w either side of the middle, just outside
    // the box's own half width. Indexes from 4 up add an empty string, so the result stays text,
    // and the lantern hangs at i === 2.
    between: (i, box) =>
      (i < 4
        ? [-1, 1]
            .map((s) =>
              shelves(box.x + s * box.w * 0.61 - box.w * 0.085, box.floor - box.h * 0.7, box.w * 0.17, box.h * 0.66, {
                rows: 7,
                seed: i + s + 3,
                wood: "#4a2a28",
                thick: 3,
              }),
            )
            .join("")
        : "") + (i === 2 ? lantern(box.x, box.floor - box.h * 0.82, 30, { cord: 90 }) : ""),
  }) +
  rimLit("#ffcf8a", { dx: 0, dy: 5, soft: 2 }, sleepingDragon(500, 490, 0.98, ["#7a2f44", "#3a1526"], "#a84f58")) +
  books(180, 560, 90, 3, 240, 120) +
  books(800, 570, 100, 7, 240, 100) +
  books(480, 596, 60, 9, 300, 34) +
  figure(250, 586, 150, "worker", "#1c1028", { rim: "#ffd9a0", from: "right" }) +
  glow(276, 512, 90, "#fff0c0", 0.8) +
  embers(w, h, 40, "#ffe0a0");
