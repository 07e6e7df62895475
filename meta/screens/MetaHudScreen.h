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

/// The bar along the lower edge, by which the player pages through the screens at home.
class MetaHudScreen final : public BaseFrame {
public:
    /// The player wants to see this tab.
    Base::Signal<const std::string&> OnButtonPressed;

    /// Before a hard level the bar looks different, too.
    void SetLevelDifficulty(Puzzle::Match3::DifficultyType difficulty) const;
    /// Without it the player stays where he is.
    void SetBarActive(bool isActive) const { bar->Object().SetActive(isActive); }
    /// Over everything at home, and below all windows.
    Tips& Tutorial() const { return *tutorial; }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override { Select(); }
    void Update() override;

private:
    struct Tab {
        std::string frame;
        Engine::Ref<Engine::Button> button;
        Engine::Ref<Engine::SceneObject> activeIcon, activeObject, inactiveObject; // one of the last two is seen
        Engine::Ref<Engine::LayoutElement> place;
        void Describe(Base::Fields& f) { FIELDS(f, frame, button, activeIcon, activeObject, inactiveObject, place); }
    };
    void Select();
    static void PlayAppear(Engine::SceneObject& icon);
    bool IsChosen(const Tab& tab) const;
    void MovePlate() const;

    std::vector<Tab> buttons;
    Engine::Ref<Tips> tutorial;
    Engine::Ref<Engine::RectTransform> bar, plate;             // the plate lies below the chosen one
    std::vector<Engine::Ref<Engine::SceneObject>> fakeButtons; // that keep the others together on a wide screen
    float activePreferredWidth = 340, inActivePreferredWidth = 180;
    float activeFlexibleWidth = 40, inActiveFlexibleWidth = 20; // of the room that is left
};

/// A tab that is still empty.
class ClansScreen final : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
};

/// Says that something will be over when the player wants it.
class CommonClosePopup final : public BaseFrame {
public:
    std::function<void()> OnClosePressed;
    std::function<void()> OnCloseRequestedByBackButton() override { return OnClosePressed; }
};

} // namespace Dodi
