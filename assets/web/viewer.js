// Shows the pages of a board, one after the other, without leaving the document: sounds play on and the full screen
// stays. The script of each page tells what lies on it, in millimetres.
let MaxPage = 1, CurPage = 1, PrevPageURL = "", NextPageURL = "";
const element = id => document.getElementById(id);
const [page, near, big, speaker] = ["page", "near", "big", "sound"].map(element);
const icons = { back: "M12 5l-5 5 5 5", on: "M8 5l5 5-5 5", play: "M7 4l9 6-9 6z", pause: "M6 4h3v12H6zM11 4h3v12h-3z" };
const icon = name => `<svg viewBox="0 0 20 20"><path d="${icons[name]}"/></svg>`;

let size = [420, 297];  // of the page
let parts = [], small = [];  // of the page that is being put together
let sounds = [];  // on the page
let music = null;  // of the page, or of one before it

function fit() {
  const main = page.parentElement, style = getComputedStyle(main);
  const room = (all, a, b) => all - parseFloat(style[a]) - parseFloat(style[b]);
  const width = room(main.clientWidth, "paddingLeft", "paddingRight") / size[0];
  const height = room(main.clientHeight, "paddingTop", "paddingBottom") / size[1];
  const scale = getComputedStyle(near).display !== "none" ? width : Math.min(width, height);
  page.style.width = Math.floor(size[0] * scale) + "px";
  page.style.height = Math.floor(size[1] * scale) + "px";
}

// ---- What the scripts of the pages call

function InitPage(width, height) {
  size = [width, height];
  parts = [];
  small = [];
  sounds.forEach(sound => sound.pause());
  sounds = [];
}

function LayoutImage(file) {
  const image = new Image();
  image.src = file;
  image.alt = document.title;
  parts.push(image);
}

function PreloadImage(file) {
  new Image().src = file;
}

// The matrix turns it about its middle.
function place(part, x, y, width, height, matrix = [1, 0, 0, 1]) {
  const percent = (value, whole) => value / whole * 100 + "%";
  Object.assign(part.style, { left: percent(x, size[0]), top: percent(y, size[1]),
    width: percent(width, size[0]), height: percent(height, size[1]), transform: `matrix(${matrix}, 0, 0)` });
  parts.push(part);
  return part;
}

function area(x, y, width, height, url, label, matrix) {
  const link = document.createElement("a");
  link.href = url;
  link.setAttribute("aria-label", label);
  return place(link, x, y, width, height, matrix);
}

// What lies behind it is not clicked there.
function Cover(outline) {
  const corners = outline.map(([x, y]) => `${x / size[0] * 100}% ${y / size[1] * 100}%`);
  place(document.createElement("i"), 0, 0, ...size).style.clipPath = `polygon(evenodd, ${corners})`;
}

function AddClickHyperLinkEvent(x, y, width, height, url, matrix) {
  const link = area(x, y, width, height, url, "リンク", matrix);
  if (isPage(url))
    link.onclick = event => { event.preventDefault(); turn(url); };
  else
    Object.assign(link, { target: "_blank", rel: "noopener" });
}

// Back to where the reader was; to the given page when this is the first one.
function AddClickWayBackEvent(x, y, width, height, url, matrix) {
  AddClickHyperLinkEvent(x, y, width, height, before ? before + ".html" : url, matrix);
}

function AddClickImageViewEvent(x, y, width, height, file, matrix) {
  const show = event => {
    event.preventDefault();
    big.firstElementChild.src = file;
    big.hidden = false;
  };
  area(x, y, width, height, file, "拡大", matrix).onclick = show;
  if (width * height > size[0] * size[1] / 6)
    return;  // large enough on a phone, too
  const image = new Image();
  image.src = file;
  image.loading = "lazy";
  image.onclick = show;
  small.push(image);
}

function media(kind, files) {
  const player = document.createElement(kind);
  files.filter(Boolean).forEach(file => player.append(Object.assign(document.createElement("source"), { src: file })));
  return player;
}

function AddClickMoviePlayEvent(x, y, width, height, file, other) {
  const button = area(x, y, width, height, file, "再生");
  button.className = "play";
  button.innerHTML = icon("play");
  button.onclick = event => {
    event.preventDefault();
    const player = media("video", [file, other]);
    Object.assign(player, { controls: true, playsInline: true });
    player.style.cssText = button.style.cssText;
    button.replaceWith(player);
    sounds.push(player);
    player.play();
  };
}

// Browsers let nothing sound before the first touch: then the button waits for it.
function control(button, player) {
  const show = () => {
    button.innerHTML = icon(player.paused ? "play" : "pause");
    button.classList.toggle("on", !player.paused);
  };
  player.onplay = player.onpause = show;
  button.onclick = event => {
    event.preventDefault();
    player.paused ? player.play() : player.pause();
  };
  show();
}

function StopAudio() {
  music?.pause();
  music = null;
}

// Without a place it belongs to the page.
function LayoutAudio(file, other, auto, repeat, x, y, width, height) {
  const player = media("audio", [file, other]);
  player.loop = repeat;
  if (x === undefined) {
    StopAudio();
    music = player;
    music.isNew = true;
    control(speaker, music);
  } else {
    const button = area(x, y, width, height, file, "再生");
    button.className = "play";
    control(button, player);
    sounds.push(player);
  }
  if (auto)
    player.play().catch(() => {});
}

// The page is complete: it takes the place of the one before as soon as its picture is there.
function Navigation() {
  const name = document.title, ready = parts, below = small;
  const steps = MaxPage > 12 ? `<span>${CurPage} / ${MaxPage}</span>`
    : Array.from({ length: MaxPage }, (_, i) => `<i class="${i + 1 === CurPage ? "on" : ""}"></i>`).join("");
  const go = (url, label, sign) => `<a ${url ? `href="${url}"` : ""} aria-label="${label}">${icon(sign)}</a>`;
  if (music && !music.isNew && !music.loop)
    StopAudio();
  if (music)
    music.isNew = false;
  speaker.hidden = !music;
  const show = () => {
    if (ready !== parts)
      return;  // the reader was faster
    page.replaceChildren(...ready);
    near.replaceChildren(...below);
    page.parentElement.scrollTop = 0;
    document.querySelector(".where").textContent = name;
    const bar = document.querySelector(".steps");
    bar.innerHTML = go(PrevPageURL, "前のページ", "back") + steps + go(NextPageURL, "次のページ", "on");
    bar.querySelectorAll("a[href]").forEach(link =>
      link.onclick = event => { event.preventDefault(); turn(link.getAttribute("href")); });
    fit();
  };
  ready[0].decode().then(show, show);
}

// ---- Turning pages

const isPage = url => /^page\d+\.html$/.test(url);

function turn(url) {
  if (url)
    location.hash = url.replace(".html", "");  // so that the way back leads here
}

let before = "", now = "";  // the names of the pages

function load(name) {
  if (name !== now)
    [before, now] = [now, name];
  big.hidden = true;
  const script = document.createElement("script");
  script.src = name + ".js";
  script.onload = () => script.remove();
  document.body.append(script);
}

const first = document.currentScript.dataset.first, own = document.currentScript.dataset.page;
const wanted = () => isPage(location.hash.slice(1) + ".html") ? location.hash.slice(1) : own;
addEventListener("hashchange", () => load(wanted()));
addEventListener("resize", fit);

big.onclick = () => big.hidden = true;
element("full").onclick = () =>
  document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen();

addEventListener("keydown", event => {
  if (event.altKey || event.ctrlKey || event.metaKey || event.target.closest("video"))
    return;
  if (!big.hidden) {
    if (["Escape", " ", "Enter"].includes(event.key)) {
      event.preventDefault();
      big.hidden = true;
    }
    return;
  }
  const url = ["ArrowRight", "ArrowDown", "PageDown", " "].includes(event.key) ? NextPageURL
    : ["ArrowLeft", "ArrowUp", "PageUp"].includes(event.key) ? PrevPageURL
    : event.key === "Home" ? first : null;
  if (url === null)
    return;
  event.preventDefault();
  turn(url);
});

let from = null;
addEventListener("touchstart", event => {
  from = event.touches.length === 1 ? event.touches[0] : null;
}, { passive: true });
addEventListener("touchend", event => {
  if (!from || !big.hidden || visualViewport.scale > 1.05)
    return;
  const x = event.changedTouches[0].clientX - from.clientX, y = event.changedTouches[0].clientY - from.clientY;
  if (Math.abs(x) > 60 && Math.abs(x) > 2 * Math.abs(y))
    turn(x < 0 ? NextPageURL : PrevPageURL);
});

load(wanted());
