// What the two account pages share: the functions that the game calls, their tabs, and signed calls to the host.
"use strict";

const account = {appInfo: null, session: null};

// A page replaces those that it cares about.
window.$ = {
  api: {
    app: {
      setAppInfo(appInfo) { account.appInfo = appInfo; },
      setSession(session) { account.session = session; },
      userDetailsBackup(id, displayName) {},
    },
    user: {
      login: {sessionIsAvailable() {}},
      update: {sessionIsAvailable() {}},
    },
  },
};

function say(message, kind = "") {
  const notice = document.getElementById("notice");
  notice.textContent = message;
  notice.className = "notice " + kind;
}

function showToolTipWithText(mark, milliseconds) {
  say(text("noSuchLogin"), "bad");
  setTimeout(say, milliseconds, "");
}

// An element with `data-tab` belongs to the tab of that id.
function showTab(id) {
  for (const tab of document.querySelectorAll("[role=tab]")) tab.setAttribute("aria-selected", tab.id === id);
  for (const element of document.querySelectorAll("[data-tab]")) element.hidden = element.dataset.tab !== id;
  [...document.querySelectorAll("input")].find(field => !field.closest("[hidden]")).focus();
  say("");
}

function isShown(tabId) {
  return document.getElementById(tabId).getAttribute("aria-selected") === "true";
}

for (const tab of document.querySelectorAll("[role=tab]")) tab.addEventListener("click", () => showTab(tab.id));

function toBase64(json) {
  return btoa(String.fromCharCode(...new TextEncoder().encode(json)));
}

// The host's reason is in English. Only its number is taken, for a text that says how long to wait.
function refusalText({type, details}) {
  return Object.hasOwn(TEXTS, type) ? text(type, details?.reason?.match(/\d+/)?.[0]) : text("refused", type);
}

// Gives the answer's data, and its whole body for the game to check. Throws an error that a player can read.
async function callHost(path, fields) {
  if (!account.appInfo) throw new Error(text("onlyInGame"));
  const [AppID, SkuID, signingConstant] = account.appInfo;
  const Data = JSON.stringify(fields);
  const Nonce = Array.from(crypto.getRandomValues(new Uint32Array(19)), number => number % 10).join("");
  const Sig = md5((account.session ?? "") + signingConstant + Data + Nonce);
  const envelope = JSON.stringify({Data, Auth: {Session: account.session, AppID, SkuID}, Sig, Nonce});

  let body, answer;
  try {
    body = await (await fetch(path, {method: "POST", body: envelope, signal: AbortSignal.timeout(10000)})).text();
    answer = JSON.parse(body);
  } catch {
    throw new Error(text("noAnswer"));
  }
  if (answer.error) throw new Error(refusalText(answer.error));
  return {data: answer.data, body};
}

// One piece of work at a time. The game is told of it, for a scripted run waits meanwhile.
async function work(task) {
  const button = document.getElementById("submit");
  if (button.disabled) return;
  button.disabled = true;
  say("");
  tellGame("working");
  try {
    await task();
  } catch (error) {
    say(error.message, "bad");
  } finally {
    button.disabled = false;
    tellGame("idle");
  }
}

function onSubmit(task) {
  const form = document.querySelector("form");
  form.addEventListener("submit", event => {
    event.preventDefault();
    work(() => task(Object.fromEntries(new FormData(form))));
  });
}
