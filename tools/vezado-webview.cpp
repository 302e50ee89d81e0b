#include <cstdlib>

#include "About.h"
#include "webview/WebViewWindow.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments,
                        "vezado-webview shows the account pages and the patch notes.\n"
                        "The game starts it; it is of no use by itself.\n");
    // Without exit handlers: the toolkit keeps its caches to the end, which a leak check would list at every page.
    std::_Exit(webview::RunWebViewWindow());
}
