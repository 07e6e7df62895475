#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

/// How much the player has of something. It starts whenever the number changes. A window that covers the counters of
/// the screen below has some of its own, which slide in when they are needed, or lie over those.
class MetaScreenStatisticsContainer final : public Engine::Component {
public:
    /// The second line stays as it is when there is nothing new for it.
    void SetData(const std::string& mainStat, const std::string& secondaryStat = {});
    int Count() const { return count; }
    /// The first number is just there; any other one is shown as what has come or gone.
    void ShowCount(int newCount);
    /// It has changed while nobody looked.
    void SetCount(int newCount) {
        count = Unknown;
        ShowCount(newCount);
    }
    /// So much flies here from a place in the world, and is counted as it lands.
    Engine::Sequence Receive(Engine::SceneObject& over, const std::string& look, Base::Vector3 from, int amount,
                             float delay = 0);
    /// So much is still on its way here.
    int Coming() const { return coming; }
    /// So much leaves it for what is paid; `landed` is told each part of it.
    Engine::Sequence Pay(Engine::SceneObject& over, const std::string& look, Engine::SceneObject& to, int amount,
                         std::function<void(int portion)> landed);

    /// Something has come, or it is taken back.
    void AddStat(const std::string& mainStat, bool isDecrease = false);
    /// Something was paid.
    void SubtractStat(const std::string& mainStat);

    const std::string& MainText() const;
    const Engine::Ref<Engine::Button>& Button() const { return button; }
    /// Where things fly to.
    Engine::SceneObject& Icon() const { return *iconContainer; }
    /// Its second line; null when it has none.
    Engine::Text* SecondaryText() const { return secondaryStatValue.Get(); }
    std::shared_ptr<Engine::Sprite> Picture() const;

    /// Out of sight, above its place.
    void PutAway();
    Engine::Tween Appear();
    Engine::Tween Disappear();
    /// From so many of its widths to the left of its place, or there.
    Engine::Tween SlideInFromLeft(float widths, float seconds);
    Engine::Tween SlideOutToLeft(float widths, float seconds);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void LateUpdate() override {
        if (covered) Stand();
    }

private:
    void Punch(float scale);
    void Stand();
    Engine::Tween SlideTo(Base::Vector3 newOffset, float seconds);

    static constexpr int Unknown = -1;
    static constexpr float AnimationSpeed = 0.07f; // seconds of each step of a punch

    Engine::Ref<Engine::Text> mainStatValue, secondaryStatValue;
    Engine::Ref<Engine::SceneObject> iconContainer;
    Engine::Ref<Engine::Button> button;
    std::string countFx = "ui/Sparks"; // over the icon, when something has come
    /// Of one that slides in: how far above its place it is out of sight, how far below that it bounces, and seconds.
    float hidePosition = 100, bouncePower = 10, appearDuration = 0.3f;
    bool coversOther = false; // the one of the screen below that has the same picture, if the player sees it
    int count = Unknown, coming = 0;
    std::optional<Base::Vector3> place; // while it is somewhere else
    Base::Vector3 offset;               // from there
    Engine::Ref<MetaScreenStatisticsContainer> covered;
};

} // namespace Dodi
