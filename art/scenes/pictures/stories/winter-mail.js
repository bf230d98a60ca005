/*
 * Paints a snowy harbour with a red boat arriving and two people waiting on a pier. The far shore
 * is built once and used twice, upright and as its reflection. The boat, pier and people come
 * after the water, so they have no mirror image.
 */
import { mist, oval, path, rect, reflected, times } from "../../kit/draw.js";
import { flakes, gulls, sky } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { boat, cottage } from "../../kit/props.js";

export default (w, h) => {
  // Cottages alternate between a row near 372 and a higher one near 338, and i picks their colours
  // in turns of four walls and two roofs.
  const harbour =
    sky(w, h, ["#5f7fa8", "#b9b4cc", "#f7d2bc"]) +
    mist({ y: 0, w, h: 260, color: "#ffffff", strength: 0.5, seed: 3 }) +
    path("M0 380Q180 250 420 280T960 220V420H0Z", ["#f5f3fa", "#b9c4dc"]) +
    [
      [110, 372, 0.9],
      [210, 336, 0.8],
      [300, 370, 1],
      [408, 340, 0.85],
      [500, 376, 1.05],
      [610, 340, 0.9],
      [712, 372, 1],
      [830, 336, 1],
      [900, 378, 1.1],
    ]
      .map(([x, y, s], i) =>
        cottage(x, y, s, ["#e9ded8", "#a8c0c4", "#d9a08c", "#e3cf9c"][i % 4], i % 2 ? "#fdfdff" : "#f0f3fb"),
      )
      .join("") +
    rect(0, 372, w, 16, "#5d5570");
  // The reflection starts at 388, the lower edge of the quay (372 + 16); moving one without the
  // other opens a gap or an overlap. Falling snow is added last, in front of everything.
  return (
    harbour +
    reflected(388, w, 220, harbour, { strength: 0.8, ripple: 16 }) +
    rect(0, 388, w, 220, [
      [0, "#4d6a94", 0.25],
      [1, "#27406c", 0.75],
    ]) +
    boat(560, 470, 1.7, "#a8363c") +
    times(4, (i) => oval(560 + (i - 1.5) * 50, 492, 40, 3, "#ffffff", 'opacity=".5"')) +
    path("M0 600V500H330L350 520V600Z", ["#6d5a64", "#33283a"]) +
    times(5, (i) => rect(20 + i * 74, 486, 12, 60, "#3d3042") + oval(26 + i * 74, 486, 8, 4, "#ffffff")) +
    figure(150, 506, 124, "coat", ["#3f4a70", "#232a48"], {
      hair: "#2a1c24",
      wear: ["cap"],
      rim: "#ffe9d0",
      from: "right",
    }) +
    figure(246, 508, 116, "coat", ["#e2b04a", "#a8701f"], { hair: "#1c1826", wear: ["bun"], rim: "#ffe9d0" }) +
    path("M176 508q-10 -40 22 -44q30 4 20 44Z", "#b99a78") +
    gulls(
      [
        [420, 120, 1.1],
        [470, 96, 0.8],
        [700, 130, 1],
      ],
      "#54506c",
    ) +
    flakes(w, h, 170, { seed: 8 })
  );
};
