#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "minigames/framework/ui/HidingPart.h"

namespace QuonMinigames {

/// Button for one of the objects in a ButtonGroup.
class ContentButton final : public Engine::Component {
public:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon;
    /// Shown while the object is chosen.
    Engine::Ref<UIAnimator> mark;
    /// Shown while the object is not chosen. Can be null.
    Engine::Ref<UIAnimator> backUnselectedImage;
    /// How the player can get the object; each way has its own look. Count: the player has a number of them. Away: the
    /// object is not offered at all.
    enum class Terms : std::uint8_t { Open, Count, Free, Price, Locked, Away };
    struct Caption {
        Terms terms = Terms::Open;
        std::string text = {};
        std::shared_ptr<Engine::Sprite> icon = {}; // null = that of the button
    };
    /// Null = the picture of the template.
    void SetIcon(const std::shared_ptr<Engine::Sprite>& sprite);
    /// Returns what is shown on a locked object, or null.
    Engine::SceneObject* Lock() const { return lock.Get(); }
    void SetCaption(const Caption& value);
    void SetSelected(bool value, bool immediately = false);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> count, free, price, lock;
    std::shared_ptr<Engine::Sprite> defaultIcon;
};

/// Row of objects to choose from, such as glazes, or of actions.
class ButtonGroup final : public Engine::Component {
public:
    using Needs = Engine::Components<HidingPart>;

    /// In a RadioGroup, the last button that was pressed stays marked.
    enum class TypeOfGroup : std::uint8_t { Regular, RadioGroup };

    /// Raised with the index of the button.
    Base::Signal<int> Clicked;

    /// Replaces the buttons. An asset can be anything that has an `id` and an `icon`.
    template <class Asset>
    void SetContent(const std::vector<Asset>& assets, TypeOfGroup type = TypeOfGroup::RadioGroup) {
        Clear();
        GroupType = type;
        for (const Asset& asset : assets) Add(asset.id, asset.icon);
    }
    const std::string& IdOf(int index) const { return ids.at(std::size_t(index)); }
    /// Returns -1 if there is no such object.
    int IndexOf(const std::string& id) const;
    /// Returns how the player can get an object. Null = all of them are open.
    std::function<ContentButton::Caption(const std::string& id)> CaptionOf;
    void RefreshCaptions();

    /// False while the row disappears, though its buttons are still visible.
    bool CanBePressed() const { return Object().Get<HidingPart>()->IsShown(); }
    /// Lets the buttons pop up one after the other.
    void PlayAppearance();
    /// Marks a button, or none with -1. Doesn't raise `Clicked`. `immediately` skips the animation.
    void SetSelection(int index, bool immediately = false);
    int Selection() const { return selection; }
    /// Returns this index, or the first object that is offered if this one is not; -1 if there is none.
    int FirstOffered(int index) const;
    /// Returns the first object that the player has, but has not chosen; -1 if there is none.
    int FirstUntried() const;
    std::size_t Count() const { return buttons.size(); }
    Engine::Button& Button(std::size_t index) const { return *buttons.at(index)->button; }

    void Describe(Base::Fields& f) override { FIELDS(f, row, buttonTemplate); }

private:
    /// Removes the buttons. If they are visible, they move out as they are, and can't be pressed any more.
    void Clear();
    void SlideOut();
    void Add(const std::string& id, const std::shared_ptr<Engine::Sprite>& icon);

    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<ContentButton> buttonTemplate;

    std::vector<Engine::Ref<ContentButton>> buttons;
    std::vector<std::string> ids;
    TypeOfGroup GroupType = TypeOfGroup::RadioGroup;
    int selection = -1;
};

} // namespace QuonMinigames
