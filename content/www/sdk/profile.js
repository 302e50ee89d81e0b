"use strict";

function showName(displayName) {
  document.getElementById("greeting").textContent = `Hello, ${displayName}!`;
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

onSubmit(async ({displayName}) => {
  takeUser(await callHost("/user/update", {displayName}));
  say("Your new name is in the book.", "good");
});

tellGame("loaded");
