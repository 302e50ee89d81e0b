// The game starts this for the account pages and the patch notes; it is of no use by itself.
#include "webview/WebViewWindow.h"

int main() { return webview::RunWebViewWindow(); }
