#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/LayoutPart.h"
#include "ui/frames/BaseFrame.h"
#include "ui/tutorials/Tips.h"

namespace Dodi {

/// The bar along the lower edge, by which the player pages through the screens at home.
class MetaHudScreen final : public BaseFrame {
public:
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
        Engine::Ref<Engine::SceneObject> activeIcon;
        Engine::Ref<Engine::LayoutElement> place;
        void Describe(Base::Fields& f) {
            f("frame", frame)("button", button)("activeIcon", activeIcon)("place", place);
        }
    };
    void Select();
    bool IsChosen(const Tab& tab) const;
    void MovePlate() const;

    std::vector<Tab> buttons;
    Engine::Ref<Tips> tutorial;
    Engine::Ref<Engine::RectTransform> plate;                  // below the chosen one
    std::vector<Engine::Ref<Engine::SceneObject>> fakeButtons; // that keep the others together on a wide screen
    float activePreferredWidth = 340, inActivePreferredWidth = 180;
};

/// Says that something will be over when the player wants it.
class CommonClosePopup final : public BaseFrame {
public:
    Base::Signal<> OnClosePressed;
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { OnClosePressed.Raise(); };
    }
};

} // namespace Dodi
