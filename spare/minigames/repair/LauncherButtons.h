#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "minigames/repair/Task.h"

/// For developers who make lists of what can be played.
namespace Minigames {

/// What both kinds of buttons have in common: a number, a name, and room in the list.
class LauncherButton : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Button>;

    float VisualHeight() const { return visualHeight; }
    void Describe(Base::Fields& f) override { FIELDS(f, visualHeight, caption, captionFormat, cursorBirdOffset); }

protected:
    void Place(Engine::SceneObject& parent, int index, Base::Vector2 offset, const std::string& name,
               std::function<void()> onClick);

private:
    float visualHeight = 100;
    Engine::Ref<Engine::Text> caption;
    /// The number and the name, in capital letters.
    std::string captionFormat = "{0} {1}";
    /// Where a pointer stands that marks it.
    Base::Vector2 cursorBirdOffset;
};

inline const std::string& DisplayNameOf(const QuonMinigames::MinigameConfig& config) { return config.displayName; }
inline const std::string& DisplayNameOf(const Screws::Task& task) { return task.sessionDisplayName; }

/// Answers a click with what it stands for.
template <class Thing>
class LauncherButtonFor : public LauncherButton {
public:
    using OnClickRun = std::function<void(const std::shared_ptr<const Thing>&)>;
    void Init(Engine::SceneObject& parent, int index, Base::Vector2 offset, std::shared_ptr<const Thing> thing,
              OnClickRun onClickRun) {
        const std::string& name = DisplayNameOf(*thing);
        Place(parent, index, offset, name, [thing = std::move(thing), onClickRun = std::move(onClickRun)] {
            if (onClickRun) onClickRun(thing);
        });
    }
};
class UIMinigameButton final : public LauncherButtonFor<QuonMinigames::MinigameConfig> {};
class UISessionButton final : public LauncherButtonFor<Screws::Task> {};

} // namespace Minigames
