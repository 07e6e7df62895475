#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "minigames/framework/ui/HidingPart.h"

namespace QuonMinigames {

/// One thing to choose in a row.
class ContentButton final : public Engine::Component {
public:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon;
    /// Lies around it while it is chosen.
    Engine::Ref<UIAnimator> mark;
    /// While it is not; there may be none.
    Engine::Ref<UIAnimator> backUnselectedImage;
    /// On which terms the player gets it, each with a look of its own: a number of his, for nothing, what it costs, or
    /// a lock. What is not to be had at all is away.
    enum class Terms : std::uint8_t { Open, Count, Free, Price, Locked, Away };
    struct Caption {
        Terms terms = Terms::Open;
        std::string text = {};
        std::shared_ptr<Engine::Sprite> icon = {}; // none: its own
    };
    /// None: that of its template.
    void SetPicture(const std::shared_ptr<Engine::Sprite>& own);
    /// What lies on it while it is locked; there may be none.
    Engine::SceneObject* Lock() const { return lock.Get(); }
    void SetCaption(const Caption& value);
    void SetSelected(bool value, bool immediately = false);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> count, free, price, lock;
    std::shared_ptr<Engine::Sprite> picture;
};

/// A row of things to choose from, such as glazes, or of things to do.
class ButtonGroup final : public Engine::Component {
public:
    using Needs = Engine::Components<HidingPart>;

    /// Whether the last one that was pressed stays marked.
    enum class TypeOfGroup : std::uint8_t { Regular, RadioGroup };

    /// With the place of the button in the row.
    Base::Signal<int> Clicked;

    /// Anything that has an `id` and an `icon`.
    template <class Asset>
    void SetContent(const std::vector<Asset>& assets, TypeOfGroup type = TypeOfGroup::RadioGroup) {
        Clear();
        GroupType = type;
        for (const Asset& asset : assets) Add(asset.id, asset.icon);
    }
    const std::string& IdOf(int index) const { return ids.at(std::size_t(index)); }
    /// -1: it has no such thing.
    int IndexOf(const std::string& id) const;
    /// On which terms the things are to be had; none: all are open.
    std::function<ContentButton::Caption(const std::string& id)> CaptionOf;
    void RefreshCaptions();

    /// It is not on its way out, where its things can still be seen.
    bool CanBePressed() const { return Object().Get<HidingPart>()->IsShown(); }
    /// Its things pop up one after the other.
    void LetAppear();
    /// -1 marks none. Nobody is told of a click. What was chosen before the row came is marked immediately.
    void SetSelection(int index, bool immediately = false);
    int Selection() const { return selection; }
    /// This one, or the first one where it is away; -1: there is none.
    int Offered(int index) const;
    /// The first thing that is not chosen and that the player has; -1: there is none.
    int ToTry() const;
    std::size_t Count() const { return buttons.size(); }
    Engine::Button& Button(std::size_t index) const { return *buttons.at(index)->button; }

    void Describe(Base::Fields& f) override { FIELDS(f, row, buttonTemplate); }

private:
    /// What is still seen goes down as it was, and nobody can press it any more.
    void Clear();
    void LetLeave();
    void Add(const std::string& id, const std::shared_ptr<Engine::Sprite>& icon);

    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<ContentButton> buttonTemplate;

    std::vector<Engine::Ref<ContentButton>> buttons;
    std::vector<std::string> ids;
    TypeOfGroup GroupType = TypeOfGroup::RadioGroup;
    int selection = -1;
};

} // namespace QuonMinigames
