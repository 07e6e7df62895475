#include "minigames/framework/ui/ButtonGroup.h"

#include "engine/motion/Moves.h"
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

void ButtonGroup::LetAppear() {
    constexpr float between = 0.045f, seconds = 0.3f;
    float delay = 0;
    for (auto& button : buttons) {
        button->Object().SetLocalScale(Base::Vector3::One * 0.4f);
        Engine::ScaleTo(button->Object(), Base::Vector3::One, seconds).SetEase(Engine::Ease::OutBack).SetDelay(delay);
        delay += between;
    }
}

void ButtonGroup::SetSelection(int index) {
    const bool isNew = std::exchange(selection, index) != index;
    for (int i = 0; i < static_cast<int>(buttons.size()); ++i) buttons[std::size_t(i)]->mark->SetActive(i == index);
    if (!isNew || std::size_t(index) >= buttons.size()) return;
    Engine::PopIn(*buttons[std::size_t(index)]->mark, 0.22f);
    Engine::Pulse(buttons[std::size_t(index)]->icon->Object());
}

} // namespace QuonMinigames
