#include "webview/WebViewWindow.h"

#include <gdk/gdkx.h>
#include <glib-unix.h>
#include <unistd.h>
#include <webkit2/webkit2.h>

#include <cstdio>
#include <cstdlib>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace webview {
namespace {

// The bridge runs in a script world of its own and only in the top frame: no page and no embedded frame can reach the
// handler, so the origin that goes with a message is true.
constexpr char kWorld[] = "game";
constexpr char kBridge[] = R"(document.addEventListener("game-message", event =>
    window.webkit.messageHandlers.game.postMessage([location.origin, String(event.detail)]));)";

std::string Take(char* text) {
    std::string taken = text ? text : "";
    g_free(text);
    return taken;
}

void Say(std::initializer_list<std::string> words) {
    std::string line;
    for (const std::string& word : words) line += Take(g_uri_escape_string(word.c_str(), nullptr, false)) + ' ';
    line.back() = '\n';
    std::fwrite(line.data(), 1, line.size(), stdout);
    std::fflush(stdout);
}

std::vector<std::string> Words(const std::string& line) {
    std::vector<std::string> words;
    char** pieces = g_strsplit(line.c_str(), " ", -1);
    for (char** piece = pieces; *piece; ++piece) words.push_back(Take(g_uri_unescape_string(*piece, nullptr)));
    g_strfreev(pieces);
    return words;
}

std::string ElementAt(JSCValue* array, unsigned index) {
    g_autoptr(JSCValue) element = jsc_value_object_get_property_at_index(array, index);
    return Take(jsc_value_to_string(element));
}

void OnPageMessage(WebKitUserContentManager*, WebKitJavascriptResult* result, void*) {
    JSCValue* pair = webkit_javascript_result_get_js_value(result);
    Say({"message", ElementAt(pair, 0), ElementAt(pair, 1)});
}

void OnScriptDone(GObject* view, GAsyncResult* result, void* context) {
    const std::unique_ptr<std::string> number(static_cast<std::string*>(context));
    g_autoptr(GError) error = nullptr;
    g_autoptr(JSCValue) value = webkit_web_view_evaluate_javascript_finish(WEBKIT_WEB_VIEW(view), result, &error);
    // A script whose value cannot leave the page, a promise for instance, has run all the same.
    if (g_error_matches(error, WEBKIT_JAVASCRIPT_ERROR, WEBKIT_JAVASCRIPT_ERROR_INVALID_RESULT))
        Say({"result", *number, ""});
    else if (!value) Say({"failed", *number, error->message});
    else Say({"result", *number, jsc_value_is_undefined(value) ? "" : Take(jsc_value_to_string(value))});
}

void OnDownload(WebKitWebContext*, WebKitDownload* download, void*) { webkit_download_cancel(download); }

// The toolkit can run its pages in a sandbox, where a hostile one finds none of the player's files. If the system
// allows no sandbox, the toolkit would end this program.
bool CanShutPagesIn() {
    constexpr char kTrial[] = "bwrap --unshare-all --ro-bind / / --proc /proc --dev /dev true";
    int status = 0;
    return g_spawn_command_line_sync(kTrial, nullptr, nullptr, &status, nullptr) && status == 0;
}

WebKitWebView* MakeView() {
    g_autoptr(WebKitUserContentManager) content = webkit_user_content_manager_new();
    g_autoptr(WebKitUserScript) bridge =
        webkit_user_script_new_for_world(kBridge, WEBKIT_USER_CONTENT_INJECT_TOP_FRAME,
                                         WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, kWorld, nullptr, nullptr);
    webkit_user_content_manager_add_script(content, bridge);
    g_signal_connect(content, "script-message-received::game", G_CALLBACK(OnPageMessage), nullptr);
    webkit_user_content_manager_register_script_message_handler_in_world(content, "game", kWorld);

    // Ephemeral: no cache, no cookie and no password reaches the disk.
    g_autoptr(WebKitWebContext) context = webkit_web_context_new_ephemeral();
    g_signal_connect(context, "download-started", G_CALLBACK(OnDownload), nullptr);
    webkit_web_context_set_sandbox_enabled(context, CanShutPagesIn());
    auto* view = WEBKIT_WEB_VIEW(
        g_object_new(WEBKIT_TYPE_WEB_VIEW, "web-context", context, "user-content-manager", content, nullptr));
    webkit_settings_set_hardware_acceleration_policy(webkit_web_view_get_settings(view),
                                                     WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER);
    return view;
}

class WebViewWindow {
public:
    WebViewWindow() : window_(GTK_WINDOW(gtk_window_new(GTK_WINDOW_TOPLEVEL))), view_(MakeView()) {
        gtk_window_set_title(window_, "Vezado Defence");
        gtk_window_set_default_size(window_, 1280, 720);
        // Only X11 lets a program place its window. Elsewhere it keeps its frame, for the player to move it by.
        if (CanBePlaced()) {
            gtk_window_set_decorated(window_, false);
            gtk_window_set_skip_taskbar_hint(window_, true);
        }
        gtk_container_add(GTK_CONTAINER(window_), GTK_WIDGET(view_));
        gtk_widget_show(GTK_WIDGET(view_));

        g_signal_connect(window_, "delete-event", G_CALLBACK(OnCloseAsked), this);
        g_signal_connect(view_, "load-changed", G_CALLBACK(OnLoadChanged), this);
        g_signal_connect(view_, "load-failed", G_CALLBACK(OnLoadFailed), this);
        g_signal_connect(view_, "decide-policy", G_CALLBACK(OnDecidePolicy), this);
        // What a page could bring up by itself: true means that it does not come.
        for (const char* signal : {"authenticate", "context-menu", "enter-fullscreen", "permission-request", "print",
                                   "run-color-chooser", "run-file-chooser", "script-dialog", "show-notification"})
            g_signal_connect(view_, signal, G_CALLBACK(gtk_true), this);
        g_signal_connect(view_, "web-process-terminated", G_CALLBACK(gtk_main_quit), this);
        g_unix_fd_add(STDIN_FILENO, GIOCondition(G_IO_IN | G_IO_HUP | G_IO_ERR), OnInput, this);
    }
    ~WebViewWindow() { gtk_widget_destroy(GTK_WIDGET(window_)); }

private:
    static bool CanBePlaced() { return GDK_IS_X11_DISPLAY(gdk_display_get_default()); }

    static gboolean OnInput(int file, GIOCondition, void* context) {
        auto* self = static_cast<WebViewWindow*>(context);
        char buffer[16384];
        const ssize_t count = read(file, buffer, sizeof buffer);
        if (count <= 0) {
            gtk_main_quit();
            return G_SOURCE_REMOVE;
        }
        self->input_.append(buffer, count);
        for (std::size_t end; (end = self->input_.find('\n')) != std::string::npos; self->input_.erase(0, end + 1))
            self->Obey(Words(self->input_.substr(0, end)));
        return G_SOURCE_CONTINUE;
    }

    void Obey(const std::vector<std::string>& words) {
        const auto is = [&](std::string_view command, std::size_t arguments) {
            return words.size() == arguments + 1 && words[0] == command;
        };
        const auto number = [&](int index) { return std::atoi(words[index].c_str()); };
        if (is("load", 1)) webkit_web_view_load_uri(view_, words[1].c_str());
        else if (is("reload", 0)) webkit_web_view_reload(view_);
        else if (is("stop", 0)) webkit_web_view_stop_loading(view_);
        else if (is("run", 2)) Run(words[1], words[2]);
        else if (is("frame", 4)) SetFrame({number(1), number(2), number(3), number(4)});
        else if (is("parent", 1)) StayAbove(std::strtoul(words[1].c_str(), nullptr, 10));
        else if (is("show", 0)) Show();
        else if (is("hide", 0)) gtk_widget_hide(GTK_WIDGET(window_));
        else if (is("links-outside", 0)) linksOutside_ = true;
        else std::fputs("vezado-webview: unknown command\n", stderr);
    }

    void Run(const std::string& number, const std::string& script) {
        webkit_web_view_evaluate_javascript(view_, script.c_str(), -1, nullptr, nullptr, nullptr, OnScriptDone,
                                            new std::string(number));
    }

    void SetFrame(GdkRectangle pixels) {
        const int scale = gtk_widget_get_scale_factor(GTK_WIDGET(window_));
        frame_ = {pixels.x / scale, pixels.y / scale, pixels.width / scale, pixels.height / scale};
        Place();
    }

    void Place() {
        if (frame_.width <= 0 || frame_.height <= 0) return;
        gtk_window_move(window_, frame_.x, frame_.y);
        gtk_window_resize(window_, frame_.width, frame_.height);
    }

    // A window that was hidden has forgotten its place.
    void Show() {
        Place();
        gtk_widget_show(GTK_WIDGET(window_));
        gtk_widget_grab_focus(GTK_WIDGET(view_));
        // The click that opened it went to the game. Without a time of its own the window manager takes this window for
        // an intruder, and leaves the keyboard where it is.
        GdkWindow* shown = gtk_widget_get_window(GTK_WIDGET(window_));
        gtk_window_present_with_time(window_, CanBePlaced() ? gdk_x11_get_server_time(shown) : GDK_CURRENT_TIME);
    }

    void StayAbove(unsigned long x11Window) {
        if (!CanBePlaced()) return;
        GdkWindow* parent = gdk_x11_window_foreign_new_for_display(gdk_display_get_default(), x11Window);
        if (!parent) return;
        gtk_widget_realize(GTK_WIDGET(window_));
        gdk_window_set_transient_for(gtk_widget_get_window(GTK_WIDGET(window_)), parent);
    }

    static gboolean OnCloseAsked(GtkWidget*, GdkEvent*, WebViewWindow*) {
        Say({"close"});
        return true;  // the game decides
    }

    static void OnLoadChanged(WebKitWebView* view, WebKitLoadEvent event, WebViewWindow* self) {
        if (event == WEBKIT_LOAD_STARTED) self->loadFailed_ = false;
        if (event != WEBKIT_LOAD_FINISHED || self->loadFailed_) return;
        WebKitWebResource* page = webkit_web_view_get_main_resource(view);
        WebKitURIResponse* response = page ? webkit_web_resource_get_response(page) : nullptr;
        const char* url = webkit_web_view_get_uri(view);
        Say({"finished", std::to_string(response ? webkit_uri_response_get_status_code(response) : 0), url ? url : ""});
    }

    static gboolean OnLoadFailed(WebKitWebView*, WebKitLoadEvent, char*, GError* error, WebViewWindow* self) {
        self->loadFailed_ = true;
        // Cancelled means that the game stopped it or asked for another page.
        if (!g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED))
            Say({"error", std::to_string(error->code), error->message});
        return true;  // no error page of the toolkit's
    }

    static gboolean OnDecidePolicy(WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                                   WebViewWindow* self) {
        if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) return false;
        WebKitNavigationAction* action =
            webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
        const std::string url = webkit_uri_request_get_uri(webkit_navigation_action_get_request(action));
        // A script's click has no button; a key that follows a link has one.
        const bool clicked =
            webkit_navigation_action_get_mouse_button(action) > 0 &&
            webkit_navigation_action_get_navigation_type(action) == WEBKIT_NAVIGATION_TYPE_LINK_CLICKED;
        const bool leaves = clicked && (self->linksOutside_ || type == WEBKIT_POLICY_DECISION_TYPE_NEW_WINDOW_ACTION);
        if (leaves) Say({"link", url});
        if (!leaves && (url.starts_with("http://") || url.starts_with("https://") || url == "about:blank"))
            return false;
        webkit_policy_decision_ignore(decision);
        return true;
    }

    GtkWindow* window_;
    WebKitWebView* view_;
    GdkRectangle frame_{};
    std::string input_;
    bool loadFailed_ = false;
    bool linksOutside_ = false;
};

}  // namespace

int RunWebViewWindow() {
    // No proxy reaches a host on this machine. Where one is set, the toolkit would ask it even for that.
    const char* others = g_getenv("no_proxy");
    if (!others) others = g_getenv("NO_PROXY");  // which the toolkit reads only without the other
    g_setenv("no_proxy", (std::string("127.0.0.1,localhost,[::1],") + (others ? others : "")).c_str(), true);
    gdk_set_allowed_backends("x11,*");
    if (!gtk_init_check(nullptr, nullptr)) {
        Say({"error", "0", "there is no display to show the page on"});
        return 1;
    }
    WebViewWindow window;
    Say({"ready"});
    gtk_main();
    return 0;
}

}  // namespace webview
