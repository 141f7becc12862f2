// Visits exported web pages without a browser: node TrialBrowser.js FOLDER CLICKS...
// A click is the number of a link on the page, or a key. Tells after each which page shows, and what else
// has opened: "♪" while a sound of the pages plays on.
const fs = require("fs"), vm = require("vm");
const [folder, ...clicks] = process.argv.slice(2);
const read = name => fs.readFileSync(`${folder}/${name}`, "utf8");
let opened = "";

class Element {
  children = [];
  style = {};
  paused = true;
  classList = { toggle() {} };
  get firstElementChild() { return this.children[0] ??= new Element; }
  get parentElement() { return new Element; }
  set innerHTML(text) {
    this.children = [...text.matchAll(/<a href="([^"]*)"/g)].map(([, href]) => Object.assign(new Element, { href }));
  }
  querySelectorAll() { return this.children; }
  getAttribute(name) { return this[name]; }
  setAttribute() {}
  append(...parts) { this.children.push(...parts); }
  replaceChildren(...parts) { this.children = parts; }
  replaceWith() {}
  remove() {}
  pause() {}
  async decode() {}
  async play() { opened = this.firstElementChild.src; }
}

const listeners = {}, elements = {};
const element = name => elements[name] ??= new Element;
const location = {
  get hash() { return this.at ?? ""; },
  set hash(name) {
    this.at = "#" + name;
    listeners.hashchange();
  }
};
const [, page, first] = read("index.html").match(/data-page="(.*?)" data-first="(.*?)"/);
const browser = vm.createContext({
  location, Image: Element, getComputedStyle: () => ({}), addEventListener: (event, act) => listeners[event] = act,
  document: {
    body: { append(script) { run(script.src); } }, currentScript: { dataset: { page, first } },
    getElementById: element, querySelector: element, createElement: () => new Element
  }
});
const run = name => vm.runInContext(read(name), browser, name);

async function visit() {
  run("viewer.js");
  for (const click of clicks) {
    await new Promise(setImmediate);
    opened = "";
    let stays = false;
    const event = { key: click, target: { closest() {} }, preventDefault: () => stays = true };
    const link = element("page").children.slice(1)[click];
    link ? link.onclick?.(event) : listeners.keydown(event);
    if (link && !stays)
      opened = link.href;
    await new Promise(setImmediate);
    if (element("big").hidden === false)
      opened = element("big").firstElementChild.src;
    element("big").hidden = true;
    const music = element("sound").hidden ? "" : "♪";
    console.log(element("page").children[0].src.replace("_image.png", ""), opened || music);
  }
}

visit();
