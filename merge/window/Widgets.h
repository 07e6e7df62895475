#pragma once

#include "engine/ui/Button.h"
#include "merge/board/MergeController.h"

namespace Engine {
class Image;
class RectTransform;
class Sprite;
class Text;
} // namespace Engine

namespace MergeGame {

namespace TimerConverter {
/// The two largest units: "1d 03h", "0m 59s".
std::string ConvertSecondsToTimeString(int seconds);
} // namespace TimerConverter

/// Shows how much the player has of something; it can be pressed to get more.
class CurrencyBar final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    /// With a maximum the bar fills up to it, and tells when the next one comes.
    void SetValue(int value, int maximum = 0, int secondsToNext = -1);
    /// Something has landed here.
    void PlayFillPortion();
    Base::Vector3 FlyTarget() const;
    /// What flies there.
    std::shared_ptr<Engine::Sprite> Picture() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> amount, timer;
    Engine::Ref<Engine::Image> fill, icon;
    Engine::Ref<Engine::Button> button;
    int shown = -1, shownMaximum = 0;
};

/// The pile of items that are to come to the board.
class StackPanel final : public Engine::Component {
public:
    void Show(MergeController& game);
    Base::Vector3 FlyTarget() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Refresh();

    Engine::Ref<MergeController> game;
    Base::Connection news;
    int shown = 0;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> counter;
    Engine::Ref<Engine::Text> count;
};

/// Tells of the selected item, and what can be done with it.
class BottomPanel final : public Engine::Component {
public:
    void Show(MergeController& game);

    Base::Signal<> BankRequested;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override { ShowTimer(); }

private:
    /// Something that coins do for the item.
    struct Offer {
        int price;
        const char* term;
        std::function<bool()> buy;
    };
    /// For the selected item. Good only at the moment.
    std::optional<Offer> FindOffer() const;
    void Refresh();
    void ShowTimer();

    Engine::Ref<MergeController> game;
    Base::Connections news;
    Engine::Ref<Engine::Text> itemName, description, timer, buyText, price;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Button> buyButton, deleteButton, restoreButton;
};

/// Lets pictures of something fly from one place of the window to another. What they bring comes in as many parts.
void FlyIcons(Engine::SceneObject& over, std::shared_ptr<Engine::Sprite> sprite, Base::Vector3 from, Base::Vector3 to,
              int amount, float delay, std::function<void(int portion)> landed);

} // namespace MergeGame
