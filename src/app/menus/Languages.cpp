#include "app/menus/Languages.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"

namespace app {

void LanguageData::Describe(engine::Fields& f) { FIELDS(code, text, greeting, icon); }

DEFINE_COMPONENT(LanguageAsset) { FIELDS(languages); }

const LanguageData* LanguageAsset::GetData(Text code) const {
    const auto found = std::ranges::find(languages, code, &LanguageData::code);
    return found == languages.end() ? nullptr : &*found;
}

namespace {

class LanguageSelectButton final : public Component {
public:
    COMPONENT(LanguageSelectButton, Component)

    void Bind(const LanguageData& language) {
        languageCode = language.code;
        text->SetText(language.text);
        greeting->SetText(language.greeting);
        flag->SetSprite(language.icon);
        RefreshButtonState();
    }

private:
    bool IsCurrent() const { return Context().texts.language == languageCode; }
    void RefreshButtonState() { selectedImage->SetActive(IsCurrent()); }

    // Every text that is on a screen has to be set anew.
    void Clicked() {
        if (IsCurrent()) return;
        Context().texts.SetLanguage(languageCode.View());
        Game::instance->QueueRestartWholeGameFromScratch = true;
    }

    Text languageCode;
    Weak<Label> text, greeting;
    Weak<Image> flag;
    Weak<Object> selectedImage;
};
DEFINE_COMPONENT(LanguageSelectButton) {
    FIELDS(text, greeting, flag, selectedImage);
    ACTION(Clicked);
}

class LanguageSelectScreen final : public Component {
public:
    COMPONENT(LanguageSelectScreen, Component)

private:
    void OnWake() override {
        for (const LanguageData& language : languageAsset->languages) {
            if (language.code == "ChineseSimplified") continue;
            button->Instantiate(language.code, *container).Require<LanguageSelectButton>().Bind(language);
        }
    }

    Weak<LanguageAsset> languageAsset;
    Weak<Object> button, container;
};
DEFINE_COMPONENT(LanguageSelectScreen) { FIELDS(languageAsset, button, container); }

}  // namespace
}  // namespace app
