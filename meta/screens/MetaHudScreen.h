#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutPart.h"
#include "ui/frames/BaseFrame.h"
#include "ui/tutorials/Tips.h"

namespace Puzzle::Match3 {
enum class DifficultyType : std::int32_t;
}

namespace Dodi {

/// Bar at the bottom of the home screen, with which the player switches between tabs.
class MetaHudScreen final : public BaseFrame {
public:
    /// Raised with the name of a tab when the player presses its button.
    Base::Signal<const std::string&> OnButtonPressed;

    /// Changes the look of the bar before a hard level.
    void SetLevelDifficulty(Puzzle::Match3::DifficultyType difficulty) const;
    /// Shows or hides the bar. Without it the player can still swipe to another tab, unless swipes are locked.
    void SetBarActive(bool isActive) const { bar->Object().SetActive(isActive); }
    /// Hints that point at parts of the home screen. They are drawn above it, but below all windows.
    Tips& Tutorial() const { return *tutorial; }

    /// Leaves the back button to the frames below, and at last to Home.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void Update() override;

private:
    struct Tab {
        std::string frame;
        Engine::Ref<Engine::Button> button;
        // activeObject and inactiveObject alternate
        Engine::Ref<Engine::SceneObject> activeIcon, activeObject, inactiveObject;
        Engine::Ref<Engine::LayoutElement> place;
        void Describe(Base::Fields& f) { FIELDS(f, frame, button, activeIcon, activeObject, inactiveObject, place); }
    };
    void Select();
    static void PlayAppear(Engine::SceneObject& icon);
    bool IsSelected(const Tab& tab) const;
    void StretchButtons(float fraction) const;
    void MovePlate() const;

    std::vector<Tab> buttons;
    Engine::Ref<Tips> tutorial;
    Engine::Ref<Engine::RectTransform> bar, plate;             // the plate highlights the selected button
    std::vector<Engine::Ref<Engine::SceneObject>> fakeButtons; // keep the other buttons together on a wide screen
    float activePreferredWidth = 340, inActivePreferredWidth = 180;
    float activeFlexibleWidth = 40, inActiveFlexibleWidth = 20; // shares of the free width
};

/// Empty tab, without any content yet.
class ClansScreen final : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
};

/// Popup with only a button, which ends something such as a preview.
class CommonClosePopup final : public BaseFrame {
public:
    std::function<void()> OnClosePressed;
    std::function<void()> OnCloseRequestedByBackButton() override { return OnClosePressed; }
};

} // namespace Dodi
