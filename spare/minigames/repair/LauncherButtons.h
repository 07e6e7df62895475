#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "minigames/repair/Task.h"

// Buttons for lists of playable sessions, for developers.
namespace Minigames {

/// Common part of the buttons: number, name, and place in the list.
class LauncherButton : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Button>;

    float VisualHeight() const { return visualHeight; }
    void Describe(Base::Fields& f) override { FIELDS(f, visualHeight, caption, captionFormat, cursorBirdOffset); }

protected:
    void SetUp(Engine::SceneObject& parent, int index, Base::Vector2 offset, const std::string& name,
               std::function<void()> onClick);

private:
    float visualHeight = 100;
    Engine::Ref<Engine::Text> caption;
    /// {0} is the number, {1} the name. The result is shown in capital letters.
    std::string captionFormat = "{0} {1}";
    /// Place of a pointer that marks the button.
    Base::Vector2 cursorBirdOffset;
};

inline const std::string& DisplayNameOf(const QuonMinigames::MinigameConfig& config) { return config.displayName; }
inline const std::string& DisplayNameOf(const Screws::Task& task) { return task.sessionDisplayName; }

/// Passes the listed object to the callback when it is clicked.
template <class Entry>
class LauncherButtonFor : public LauncherButton {
public:
    using OnClickRun = std::function<void(const std::shared_ptr<const Entry>&)>;
    void Init(Engine::SceneObject& parent, int index, Base::Vector2 offset, std::shared_ptr<const Entry> entry,
              OnClickRun onClickRun) {
        const std::string& name = DisplayNameOf(*entry);
        SetUp(parent, index, offset, name, [entry = std::move(entry), onClickRun = std::move(onClickRun)] {
            if (onClickRun) onClickRun(entry);
        });
    }
};
class UIMinigameButton final : public LauncherButtonFor<QuonMinigames::MinigameConfig> {};
class UISessionButton final : public LauncherButtonFor<Screws::Task> {};

} // namespace Minigames
