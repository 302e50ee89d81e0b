// The game starts this for the account pages and the patch notes; it is of no use by itself.
#include <cstdlib>

#include "webview/WebViewWindow.h"

// Without exit handlers: the toolkit keeps its caches to the end, which a leak check would list at every page.
int main() { std::_Exit(webview::RunWebViewWindow()); }
