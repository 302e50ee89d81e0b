"use strict";

document.getElementById("displayName").placeholder = text("nameHint");

onSubmit(async ({displayName, email, password}) => {
  if (isShown("createTab")) await callHost("/user/create/plumo", {username: displayName, email, password});
  const login = await callHost("/user/login/plumo", {email, password});
  tellGame("login", {data: toBase64(login.body)});
});

showTab("loginTab");
tellGame("loaded");
