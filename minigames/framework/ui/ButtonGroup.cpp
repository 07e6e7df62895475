#include "minigames/framework/ui/ButtonGroup.h"

#include "engine/scene/Copy.h"

namespace QuonMinigames {

void ContentButton::Describe(Base::Fields& f) { f("button", button, {.child = "."})("icon", icon)("mark", mark); }

void ButtonGroup::SetContent(const std::vector<std::shared_ptr<Engine::Sprite>>& sprites) {
    for (auto& button : buttons)
        if (button) button->Object().Destroy();
    buttons.clear();
    selection = -1;
    for (int i = 0; i < static_cast<int>(sprites.size()); ++i) {
        ContentButton& added = Engine::Copy(*buttonTemplate, row.Get());
        added.icon->SetSprite(sprites[std::size_t(i)]);
        added.mark->SetActive(false);
        connections += added.button->Clicked.Subscribe([this, i] {
            SetSelection(i);
            Clicked.Raise(i);
        });
        buttons.emplace_back(&added);
    }
}

void ButtonGroup::SetSelection(int index) {
    selection = index;
    for (int i = 0; i < static_cast<int>(buttons.size()); ++i) buttons[std::size_t(i)]->mark->SetActive(i == index);
}

} // namespace QuonMinigames
