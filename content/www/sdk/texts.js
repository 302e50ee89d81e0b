// All that the account pages say, in the language that the game names in their address. An element with `data-text`
// gets the text of that key. Keys that begin with ERR_ are the types of the host's refusals. If the player is alone, his
// own computer is the host, and "KEY alone" comes before "KEY".
"use strict";

const TEXTS = {
  register: {en: "Village register", de: "Dorfregister"},
  yourAccount: {en: "Your account", de: "Dein Konto"},
  back: {en: "Back to the game", de: "Zurück zum Spiel"},
  name: {en: "Your name", de: "Dein Name"},
  email: {en: "E-mail address", de: "E-Mail-Adresse"},
  password: {en: "Password", de: "Passwort"},
  nameHint: {en: "As other players will see it", de: "So sehen dich die anderen"},
  passwordHint: {en: "At least 8 characters", de: "Mindestens 8 Zeichen"},

  logIn: {en: "Log in", de: "Anmelden"},
  welcomeBack: {
    en: "Welcome back! Log in, and your towers, rosettes and acorns come with you.",
    de: "Willkommen zurück! Melde dich an, und deine Türme, Rosetten und Eicheln kommen mit.",
  },
  forgotten: {
    en: "Forgotten it? Whoever runs the server can give you a new one.",
    de: "Vergessen? Wer den Server betreibt, kann dir ein neues geben.",
  },
  newAccount: {en: "New account", de: "Neues Konto"},
  whyAnAccount: {
    en: "With an account you can enter races and share challenges, and the server keeps a copy of your progress.",
    de: "Mit einem Konto kannst du an Rennen teilnehmen und Aufgaben teilen, und der Server sichert deinen Fortschritt.",
  },
  "whyAnAccount alone": {
    en: "With an account you can enter races and share challenges. " +
      "Your progress stays on this computer: only a common server takes it to another one.",
    de: "Mit einem Konto kannst du an Rennen teilnehmen und Aufgaben teilen. " +
      "Dein Fortschritt bleibt auf diesem Computer: Nur ein gemeinsamer Server bringt ihn auf einen anderen.",
  },
  signTheBook: {en: "Sign the book", de: "Eintragen"},

  account: {en: "Account", de: "Konto"},
  hello: {en: "Hello, {0}!", de: "Hallo, {0}!"},
  loggedIn: {
    en: "The server keeps a copy of your progress, and races and shared challenges are open to you.",
    de: "Der Server sichert deinen Fortschritt, und Rennen und geteilte Aufgaben stehen dir offen.",
  },
  "loggedIn alone": {
    en: "Races and shared challenges are open to you. " +
      "Your progress stays on this computer: only a common server takes it to another one.",
    de: "Rennen und geteilte Aufgaben stehen dir offen. " +
      "Dein Fortschritt bleibt auf diesem Computer: Nur ein gemeinsamer Server bringt ihn auf einen anderen.",
  },
  logOut: {en: "Log out on this computer", de: "An diesem Computer abmelden"},
  playerCode: {en: "Player code", de: "Spielercode"},
  change: {en: "Change", de: "Ändern"},
  nameChanged: {en: "Your new name is in the book.", de: "Dein neuer Name steht im Buch."},
  aboutNewPassword: {
    en: "With a new password you stay logged in here. On other computers you have to log in again.",
    de: "Mit einem neuen Passwort bleibst du hier angemeldet. An anderen Computern musst du dich neu anmelden.",
  },
  oldPassword: {en: "Your current password", de: "Dein bisheriges Passwort"},
  newPassword: {en: "New password", de: "Neues Passwort"},
  repeated: {en: "Once more", de: "Noch einmal"},
  passwordsDiffer: {en: "The two new passwords are not the same.", de: "Die beiden neuen Passwörter sind nicht gleich."},
  passwordChanged: {en: "Your new password is set.", de: "Ab jetzt gilt dein neues Passwort."},

  onlyInGame: {en: "This page works only inside the game.", de: "Diese Seite funktioniert nur im Spiel."},
  noAnswer: {en: "The server does not answer. Try again in a moment.", de: "Der Server antwortet nicht. Versuch es gleich noch einmal."},
  noSuchLogin: {en: "That way of logging in is not available here.", de: "So kannst du dich hier nicht anmelden."},
  refused: {en: "That did not work ({0}).", de: "Das hat nicht geklappt ({0})."},
  ERR_USER_INVALID_EMAIL: {en: "That does not look like an e-mail address.", de: "Das sieht nicht wie eine E-Mail-Adresse aus."},
  ERR_USER_INVALID_NAME: {
    en: "A name has 1 to 24 characters, and no comma, < or >.",
    de: "Ein Name hat 1 bis 24 Zeichen, ohne Komma, < und >.",
  },
  ERR_USER_PASSWORD_TOO_SHORT: {en: "A password has at least 8 characters.", de: "Ein Passwort hat mindestens 8 Zeichen."},
  ERR_USER_EMAIL_ALREADY_TAKEN: {
    en: "There is an account with this e-mail address already.",
    de: "Zu dieser E-Mail-Adresse gibt es schon ein Konto.",
  },
  ERR_USER_WRONG_EMAIL_OR_PASSWORD: {
    en: "That e-mail address and password do not belong together.",
    de: "E-Mail-Adresse und Passwort passen nicht zusammen.",
  },
  ERR_USER_WRONG_PASSWORD: {en: "That is not your current password.", de: "Das ist nicht dein bisheriges Passwort."},
  ERR_TOO_MANY_TRIES: {en: "Too many tries. Wait {0} s and try again.", de: "Zu viele Versuche. Warte {0} s und versuch es wieder."},
  ERR_INVALID_SESSION: {
    en: "You were logged out. Restart the game to log in again.",
    de: "Du wurdest abgemeldet. Starte das Spiel neu und melde dich an.",
  },
};

// For a language that the pages lack, English stands in.
const query = new URLSearchParams(location.search);
const locale = query.get("locale");
const language = Object.hasOwn(TEXTS.back, locale) ? locale : "en";

function text(key, argument = "") {
  const said = (query.has("alone") && TEXTS[key + " alone"]) || TEXTS[key];
  return said[language].replace("{0}", () => argument);
}

document.documentElement.lang = language;
for (const element of document.querySelectorAll("[data-text]")) element.textContent = text(element.dataset.text);
document.getElementById("back").setAttribute("aria-label", text("back"));
