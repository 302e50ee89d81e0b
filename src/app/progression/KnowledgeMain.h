#pragma once

#include <vector>

#include "app/Names.h"

namespace app {

class KnowledgeSetButton;

// The library's shelf of six books, with the switch for all knowledge and its reset. The rules are in
// player/KnowledgeHelper.h.
class KnowledgeMain final : public Component {
public:
    COMPONENT(KnowledgeMain, Component)
    void ShownFromMainMenu();

private:
    void OnWake() override;
    void Refresh();
    void DisableToggleValueChanged(bool isOn);
    void OpenPage(Text set);
    void OnClose();
    void RespecClicked();
    void ConfirmRespec();

    // Whether the switch is on. It lasts while a book is open, and reaches the profile when the library is left.
    static inline bool disabledToggleValue = false;

    std::vector<Weak<KnowledgeSetButton>> books;
    Weak<Object> levelBanner, respecObject;
    Weak<Toggle> disableToggle;
    Weak<Label> disableTxt, respecCostTxt;
};

}  // namespace app
