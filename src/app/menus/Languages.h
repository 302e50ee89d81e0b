#pragma once

#include <string>
#include <vector>

#include "app/Names.h"

namespace app {

struct LanguageData {
    Text code;                   // that of its texts
    std::string text, greeting;  // in the language itself
    const Sprite* icon = nullptr;

    void Describe(engine::Fields& f);
};

// The languages that the settings offer, in their order (ui/menus/languages.xml).
class LanguageAsset final : public Component {
public:
    COMPONENT(LanguageAsset, Component)
    const LanguageData* GetData(Text code) const;  // null for one that is not among them

    std::vector<LanguageData> languages;
};

}  // namespace app
