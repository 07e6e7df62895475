#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace QuonMinigames {

/// One thing to choose in a row.
class ContentButton final : public Engine::Component {
public:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> mark;
    Engine::Ref<Engine::Text> caption;

    void Describe(Base::Fields& f) override;
};

/// A row of things to choose from, such as glazes. One of them may be marked as chosen.
class ButtonGroup final : public Engine::Component {
public:
    /// With the place of the button in the row.
    Base::Signal<int> Clicked;

    /// Anything that has an `id` and an `icon`.
    template <class Asset>
    void SetContent(const std::vector<Asset>& assets) {
        Clear();
        for (const Asset& asset : assets) Add(asset.id, asset.icon);
    }
    const std::string& IdOf(int index) const { return ids.at(std::size_t(index)); }
    /// -1: it has no such thing.
    int IndexOf(const std::string& id) const;
    /// What is written at the things, such as their price.
    std::function<std::string(const std::string& id)> CaptionOf;
    void RefreshCaptions();

    /// Its things pop up one after the other.
    void LetAppear();
    /// -1 marks none. Nobody is told of a click.
    void SetSelection(int index);
    int Selection() const { return selection; }
    std::size_t Count() const { return buttons.size(); }
    Engine::Button& Button(std::size_t index) const { return *buttons.at(index)->button; }

    void Describe(Base::Fields& f) override { f("row", row)("buttonTemplate", buttonTemplate); }

private:
    void Clear();
    void Add(const std::string& id, const std::shared_ptr<Engine::Sprite>& icon);

    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<ContentButton> buttonTemplate;

    std::vector<Engine::Ref<ContentButton>> buttons;
    std::vector<std::string> ids;
    int selection = -1;
};

} // namespace QuonMinigames
