#pragma once

#include <string>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/objects/Values.h"
#include "widgets/Context.h"

// What all menu screens share: the wall behind them and the header above. Each is loaded from its scene when it is
// first needed, and stays in the frame. Before there is a frame, nothing here has an effect.
namespace widgets {

class CommonBackgroundScreen final : public Component {
public:
    COMPONENT(CommonBackgroundScreen, Component)
    static CommonBackgroundScreen* GetInstance();

    // Fades to the wall of that screen. If it has none, the world behind is seen.
    static void Show(std::string_view screenName);
    static void ShowClear() { Show(""); }
    // It lies within the main menu while there is one.
    static void ChangingScenes(bool toMainMenu);

private:
    struct ScreenBackground {
        std::vector<Text> screenName;
        const Sprite *bgSprite = nullptr, *ingameBgSprite = nullptr;
        engine::Color bgColor, ingameBgColor;
        void Describe(engine::Fields& f);
    };

    const ScreenBackground* GetScreen(std::string_view name) const;
    void ShowLocal(const Sprite* sprite, engine::Color color);
    void Update() override;
    void Set3DWorldActive(bool active);

    std::vector<ScreenBackground> screens;
    Weak<Image> bgImage0, bgImage1;  // the new wall fades in over the old one
    float transitionDuration = 0.25f;
    const Sprite* wanted = nullptr;
    Weak<Object> titleWorldCamera;
};

// What a screen wants of the header.
struct Header {
    bool showBackButton = false;
    Callback backClickedCallback;
    std::string heading;
    bool showVezadoMoney = false, showKnowledge = false, showChangeHeroButton = false;
    Callback changeHeroClickedCallback;
};

class CommonForegroundScreenHeroButton;

class CommonForegroundScreen final : public Component {
public:
    COMPONENT(CommonForegroundScreen, Component)
    static CommonForegroundScreen* GetInstance();

    static void Show(Header header);
    static void ShowHideBackButton(bool show) { Set("ShowBackButton", show); }
    static void ShowHideHeroButton(bool show);
    static void ShowHideVezadoMoney(bool show) { Set("ShowVezadoMoney", show); }

    void BackButtonClicked();
    void ChangeHeroButtonClicked();

private:
    static void Set(Text parameter, bool show);
    void Update() override;

    Header shown;
    Weak<Animator> animator;
    Weak<Label> lblHeading, lblKnowledge, lblVezadoMoney;
    Weak<CommonForegroundScreenHeroButton> changeHeroButton;
};

// Stands beside a screen's ScreenTransition, and shows this header when the screen opens.
class CommonPanel final : public Component {
public:
    COMPONENT(CommonPanel, Component)

    void Show();
    static void ShowHome();
    static void NoComponentShow();  // no header and no wall
    static void Close(std::string_view newScreenName) { CommonBackgroundScreen::Show(newScreenName); }
    void BackButtonClicked();
    void ChangeHeroClicked();

    bool dynamicShow = false;  // the screen calls Show by itself, when its content is ready
    std::string locHeading;
    bool showVezadoMoney = false, showKnowledge = false, showBackButton = true, showChangeHeroButton = false;
    util::Event<> onBackClicked;  // after the document's action

private:
    engine::Action backClicked, changeHeroClicked;
};

}  // namespace widgets
