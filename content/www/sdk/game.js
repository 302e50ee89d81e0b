// What every page has: a way to speak to the game, and a way back to it.
"use strict";

function tellGame(path, fields = {}) {
  document.dispatchEvent(new CustomEvent("game-message", {detail: path + "?" + new URLSearchParams(fields)}));
}

for (const button of document.querySelectorAll("[data-closes]")) button.addEventListener("click", () => tellGame("close"));
document.addEventListener("keydown", event => {
  if (event.key === "Escape") tellGame("close");
});
