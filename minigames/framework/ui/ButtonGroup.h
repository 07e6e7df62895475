#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace QuonMinigames {

/// One thing to choose in a row.
class ContentButton final : public Engine::Component {
public:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> mark;

    void Describe(Base::Fields& f) override;
};

/// A row of things to choose from, such as glazes. One of them may be marked as chosen.
class ButtonGroup final : public Engine::Component {
public:
    /// With the place of the button in the row.
    Base::Signal<int> Clicked;

    void SetContent(const std::vector<std::shared_ptr<Engine::Sprite>>& sprites);
    /// -1 marks none. Nobody is told of a click.
    void SetSelection(int index);
    int Selection() const { return selection; }
    std::size_t Count() const { return buttons.size(); }
    Engine::Button& Button(std::size_t index) const { return *buttons.at(index)->button; }

    void Describe(Base::Fields& f) override { f("row", row)("buttonTemplate", buttonTemplate); }

private:
    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<ContentButton> buttonTemplate;

    std::vector<Engine::Ref<ContentButton>> buttons;
    int selection = -1;
};

} // namespace QuonMinigames
