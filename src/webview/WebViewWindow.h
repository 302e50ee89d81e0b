#pragma once

// The window of `vezado-webview`. It is a program of its own so that the game links no toolkit and outlives a page
// that crashes; services/web/WebView.h is the game's end.
//
// Both sides speak in lines of percent-encoded words with one blank between them.
//
//     from the game                          from the window
//     load URL, reload, stop                 ready, finished STATUS URL, error CODE MESSAGE
//     run NUMBER SCRIPT                      result NUMBER TEXT, failed NUMBER MESSAGE
//     frame X Y WIDTH HEIGHT                 message ORIGIN TEXT      the page said it
//     parent X11-WINDOW                      link URL                 the player followed it; nothing was loaded
//     show, hide, links-outside              close                    the player asked for it
//
// A page speaks with document.dispatchEvent(new CustomEvent("game-message", {detail: "path?name=value"})).
namespace webview {

// Obeys the standard input until that ends. Returns the exit status.
int RunWebViewWindow();

}  // namespace webview
