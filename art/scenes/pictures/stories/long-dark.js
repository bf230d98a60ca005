/*
 * Draws drifting wrecks and a ringed station in space as one SVG string, with a small craft added
 * last. A local helper supplies the wrecks, which differ in place, size, tilt and colour.
 */
import { at, circle, glow, group, line, mist, oval, path, rect, times } from "../../kit/draw.js";
import { sky, stars } from "../../kit/nature.js";

export default (w, h) => {
  // The shape is drawn around its own origin. SVG applies the rightmost transform first, so it is
  // scaled, then turned, then moved to (x, y); putting translate last would swing and scale the
  // position too. One window of five, i === 3, is lit.
  const hulk = (x, y, s, turn, color) =>
    group(
      `translate(${x} ${y}) rotate(${turn}) scale(${s})`,
      path("M-110 0L-84 -22H20L40 -44H72L78 -20L120 -8L112 14L60 26H-70Z", color),
      times(5, (i) => rect(-70 + i * 24, -8, 9, 6, i === 3 ? "#ffd98c" : "#0c0a1c")),
      line("M-84 -22L-100 -52M20 -22V-58", "#0c0a1c", 4),
    );
  // The ring lamps step by 0.157 radians, and 40 steps make 6.28, just short of a full turn, so no
  // lamp doubles the first. The ring's two strokes share one ellipse, and the narrower one, added
  // second, leaves a pale rim of 5 units on either side.
  return (
    sky(w, h, ["#060614", "#17123c", "#3d1f54"]) +
    mist({ y: -100, w, h: 640, color: "#c0569c", strength: 0.6, seed: 21, grain: [0.003, 0.005] }) +
    mist({ y: 40, w, h: 560, color: "#4a8ad0", strength: 0.55, seed: 5, grain: [0.004, 0.005] }) +
    stars(w, h * 1.7, 460, 12) +
    glow(640, 260, 420, "#ffd0b0", 0.6) +
    group(
      "rotate(-18 640 260)",
      oval(640, 260, 210, 66, "none", 'stroke="#e9dcf7" stroke-width="20"'),
      oval(640, 260, 210, 66, "none", 'stroke="#4a3a6c" stroke-width="10"'),
      times(40, (i) => circle(640 + Math.cos(i * 0.157) * 210, 260 + Math.sin(i * 0.157) * 66, 2.6, "#ffe6a8")),
      rect(622, 160, 36, 200, ["#f0e6fa", "#5a4a80"], 'rx="12"'),
      times(8, (i) => rect(632, 176 + i * 21, 16, 7, "#ffe6a8")),
      line("M432 260H848", "#8a7ab0", 7),
    ) +
    hulk(170, 170, 0.8, -24, "#2c2350") +
    hulk(330, 330, 0.5, 12, "#4a3a72") +
    hulk(840, 470, 0.9, 20, "#1c1638") +
    hulk(440, 120, 0.36, 40, "#5a4a84") +
    hulk(220, 480, 1.6, -9, "#120e28") +
    at(
      520,
      430,
      0.5,
      path("M-84 -10L-54 -46H40L78 -16L84 22L50 40H-62L-88 22Z", ["#f08a4a", "#7a2c2a"]),
      rect(-30, -76, 54, 34, "#f7b070", 'rx="6"'),
      rect(-20, -68, 34, 16, "#bff3f0"),
      glow(-130, 6, 120, "#8fd8ff", 1, 0.4),
      glow(90, -6, 90, "#fff0c0", 0.9),
    )
  );
};
