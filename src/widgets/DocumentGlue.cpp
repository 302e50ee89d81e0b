// What lets a document tie its objects together without a class of its own.

#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "widgets/Context.h"

namespace widgets {
namespace {

class CopyText final : public Component {
public:
    COMPONENT(CopyText, Component)

private:
    void LateUpdate() override { cloneText->SetText(targetText->Text()); }

    Weak<Label> targetText, cloneText;
};
DEFINE_COMPONENT(CopyText) { FIELDS(targetText, cloneText); }

}  // namespace
}  // namespace widgets
