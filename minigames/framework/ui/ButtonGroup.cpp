#include "minigames/framework/ui/ButtonGroup.h"

#include "engine/scene/Copy.h"

#include <algorithm>

namespace QuonMinigames {

void ContentButton::Describe(Base::Fields& f) {
    f("button", button, {.child = "."})("icon", icon)("mark", mark)("caption", caption);
}

void ButtonGroup::Clear() {
    for (auto& button : buttons)
        if (button) button->Object().Destroy();
    buttons.clear();
    ids.clear();
    selection = -1;
}

void ButtonGroup::Add(const std::string& id, const std::shared_ptr<Engine::Sprite>& icon) {
    ContentButton& added = Engine::Copy(*buttonTemplate, row.Get());
    added.icon->SetSprite(icon);
    added.mark->SetActive(false);
    connections += added.button->Clicked.Subscribe([this, i = static_cast<int>(ids.size())] {
        SetSelection(i);
        Clicked.Raise(i);
    });
    buttons.emplace_back(&added);
    ids.push_back(id);
    RefreshCaptions();
}

int ButtonGroup::IndexOf(const std::string& id) const {
    const auto found = std::ranges::find(ids, id);
    return found == ids.end() ? -1 : static_cast<int>(found - ids.begin());
}

void ButtonGroup::RefreshCaptions() {
    for (std::size_t i = 0; i < ids.size(); ++i) buttons[i]->caption->SetText(CaptionOf ? CaptionOf(ids[i]) : "");
}

void ButtonGroup::SetSelection(int index) {
    selection = index;
    for (int i = 0; i < static_cast<int>(buttons.size()); ++i) buttons[std::size_t(i)]->mark->SetActive(i == index);
}

} // namespace QuonMinigames
