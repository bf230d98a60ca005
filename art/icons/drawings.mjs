import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import svgpath from "svgpath";
import { ownDrawings } from "./own-drawings.mjs";

/**
 * A drawing is a list of parts, the later ones in front. Each part has closed
 * shapes for the light to fill (`glass` dimly, `face` brightly) and its lines,
 * either as shapes (`ink`) or as strokes (`pen`, `penWidth` wide).
 */
export function drawingOf(picture) {
  if (typeof picture === "string") return [part(picture)];
  const [drawing, relation, small] = picture;
  if (relation === "with") return withCorner(part(drawing), part(small, "bold"));
  if (relation === "holding") {
    const [x, y, scale] = faceOf.get(drawing);
    return [part(drawing), { ...moved(part(small, "bold"), scale, x, y), glass: [], face: [], inside: true }];
  }
  if (relation === "crossing") return [mirrored(part(small)), part(drawing)];
  throw new Error(`No such relation: ${relation}`);
}

/** The empty area on the front of a drawing: its centre, and the scale of a drawing that fits there. */
const faceOf = new Map([
  ["book", [134, 100, 0.44]],
  ["chat-centered", [128, 116, 0.5]],
  ["chat-circle", [130, 128, 0.5]],
  ["chat-teardrop", [130, 128, 0.5]],
  ["house-simple", [128, 140, 0.44]],
  ["shield", [128, 120, 0.5]],
  ["square", [128, 128, 0.62]],
]);

function withCorner(large, small) {
  return [moved(large, 0.92, 116, 116), moved(small, 0.52, 190, 188)];
}

const { resolve } = createRequire(import.meta.url);

function part(name, weight = "regular") {
  const own = ownDrawings[name];
  if (own) {
    return { glass: [], face: [], ink: [], penWidth: weight === "bold" ? 24 : 16, ...own };
  }
  const face = paths(name, "duotone").filter((path) => path.includes('opacity="0.2"'));
  const ink = paths(name, weight).map(shapeOf);
  return { glass: ink.flatMap(filledIn), face: face.map(shapeOf), ink, pen: [], penWidth: 0 };
}

function paths(name, weight) {
  const file = weight === "regular" ? name : `${name}-${weight}`;
  const svg = readFileSync(resolve(`@phosphor-icons/core/${weight}/${file}.svg`), "utf8");
  return svg.match(/<path [^>]*>/g);
}

const shapeOf = (path) => path.match(/\bd="([^"]+)"/)[1];

/** The outline without holes: each of its rings becomes a separate shape. */
const filledIn = (shape) => svgpath(shape).abs().toString().split(/(?=M)/);

function moved(part, scale, x, y) {
  const move = (shape) => svgpath(shape).translate(-128, -128).scale(scale).translate(x, y);
  return { ...eachShape(part, move), penWidth: part.penWidth * scale };
}

const mirrored = (part) => eachShape(part, (shape) => svgpath(shape).scale(-1, 1).translate(256, 0));

function eachShape(part, change) {
  const all = (shapes) => shapes.map((shape) => change(shape).toString());
  return { ...part, glass: all(part.glass), face: all(part.face), ink: all(part.ink), pen: all(part.pen) };
}
