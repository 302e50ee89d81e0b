"use strict";

let isCreating = false;

function showTab(creates) {
  isCreating = creates;
  document.getElementById("loginTab").setAttribute("aria-selected", !creates);
  document.getElementById("createTab").setAttribute("aria-selected", creates);
  for (const element of document.querySelectorAll("[data-tab]")) element.hidden = (element.dataset.tab === "create") !== creates;
  document.getElementById("password").placeholder = creates ? "At least 8 characters" : "";
  document.getElementById(creates ? "displayName" : "email").focus();
  say("");
}

document.getElementById("loginTab").addEventListener("click", () => showTab(false));
document.getElementById("createTab").addEventListener("click", () => showTab(true));

onSubmit(async ({displayName, email, password}) => {
  if (isCreating) await callHost("/user/create/plumo", {username: displayName, email, password});
  const login = await callHost("/user/login/plumo", {email, password});
  tellGame("login", {data: toBase64(login.text)});
});

showTab(false);
tellGame("loaded");
