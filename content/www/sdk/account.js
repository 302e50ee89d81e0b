// What the two account pages share: the functions that the game calls, and signed calls to the host.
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

function say(text, kind = "") {
  const notice = document.getElementById("notice");
  notice.textContent = text;
  notice.className = "notice " + kind;
}

function showToolTipWithText(mark, milliseconds) {
  say("That way of logging in is not available here.", "bad");
  setTimeout(say, milliseconds, "");
}

function toBase64(text) {
  return btoa(String.fromCharCode(...new TextEncoder().encode(text)));
}

// Gives the answer's data, and its whole text for the game to check. Throws an error that a player can read.
async function callHost(path, fields) {
  if (!account.appInfo) throw new Error("This page works only inside the game.");
  const [AppID, SkuID, signingConstant] = account.appInfo;
  const Data = JSON.stringify(fields);
  const Nonce = Array.from(crypto.getRandomValues(new Uint32Array(19)), number => number % 10).join("");
  const Sig = md5((account.session ?? "") + signingConstant + Data + Nonce);
  const body = JSON.stringify({Data, Auth: {Session: account.session, AppID, SkuID}, Sig, Nonce});

  let text, answer;
  try {
    text = await (await fetch(path, {method: "POST", body, signal: AbortSignal.timeout(10000)})).text();
    answer = JSON.parse(text);
  } catch {
    throw new Error("The host does not answer. Try again in a moment.");
  }
  if (answer.error) throw new Error(answer.error.details?.reason || answer.error.type);
  return {data: answer.data, text};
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
