"use strict";

function showName(displayName) {
  document.getElementById("greeting").textContent = text("hello", displayName);
  document.getElementById("displayName").value = displayName;
}

// The game hears of it too: the name may have been changed on another machine.
function takeUser({data}) {
  const user = JSON.parse(data).user;
  showName(user.displayName);
  document.getElementById("email").textContent = user.email;
  document.getElementById("shortcode").textContent = user.shortcode;
  tellGame("user/update", {data: toBase64(data)});
}

$.api.app.userDetailsBackup = (id, displayName) => showName(displayName);
$.api.user.update.sessionIsAvailable = () => work(async () => takeUser(await callHost("/user/current", {})));

async function changeName({displayName}) {
  takeUser(await callHost("/user/update", {displayName}));
  say(text("nameChanged"), "good");
}

async function changePassword({password, newPassword, repeated}) {
  if (newPassword !== repeated) throw new Error(text("passwordsDiffer"));
  await callHost("/user/password", {password, newPassword});
  for (const field of document.querySelectorAll("[type=password]")) field.value = "";
  say(text("passwordChanged"), "good");
}

onSubmit(fields => isShown("passwordTab") ? changePassword(fields) : changeName(fields));

document.getElementById("logOut").addEventListener("click", () => tellGame("logout"));
document.getElementById("newPassword").placeholder = text("passwordHint");
showTab("accountTab");
tellGame("loaded");
