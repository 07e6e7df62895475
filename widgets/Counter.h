#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

/// Counter: icon and number of something that the player owns, such as coins. Animates changes of the number. Windows
/// that cover the counters of the screen below have counters of their own, which slide in when they are needed, or lie
/// exactly over those below (see coversOther).
class MetaScreenStatisticsContainer final : public Engine::Component {
public:
    /// An empty `secondaryStat` leaves the second line unchanged.
    void SetData(const std::string& mainStat, const std::string& secondaryStat = {});
    int Count() const { return count; }
    /// Shows a number. The first one appears without animation, later ones with the animation of a gain or a loss.
    void ShowCount(int newCount);
    /// Shows a number without animation.
    void SetCount(int newCount) {
        count = Unknown;
        ShowCount(newCount);
    }
    /// Lets `amount` fly to this counter, and adds each part when it lands. The pictures are children of `parent`;
    /// `trajectory` is the address of a TrajectoryConfig, `from` a world position.
    Engine::Sequence Receive(Engine::SceneObject& parent, const std::string& trajectory, Base::Vector3 from, int amount,
                             float delay = 0);
    /// Returns how much is still flying to this counter.
    int InFlight() const { return inFlight; }
    /// Lets `amount` fly from this counter to `to`, and subtracts each part when it leaves. `landed` is called for each
    /// part that arrives.
    Engine::Sequence Pay(Engine::SceneObject& parent, const std::string& trajectory, Engine::SceneObject& to,
                         int amount, std::function<void(int portion)> landed);

    /// Sets the text with the animation of a gain. `isDecrease` leaves out the sparks.
    void AddStat(const std::string& mainStat, bool isDecrease = false);
    /// Sets the text with the animation of a loss.
    void SubtractStat(const std::string& mainStat);

    const std::string& MainText() const;
    const Engine::Ref<Engine::Button>& Button() const { return button; }
    /// Target for flights.
    Engine::SceneObject& Icon() const { return *iconContainer; }
    /// Text of the second line, or null.
    Engine::Text* SecondaryText() const { return secondaryStatValue.Get(); }
    std::shared_ptr<Engine::Sprite> Picture() const;

    /// Hides the counter above its normal position, from where Appear() lets it slide in.
    void HideAbove();
    Engine::Tween Appear();
    Engine::Tween Disappear();
    /// Slide in from the left, and out again. The distance is `widths` times the width of the counter.
    Engine::Tween SlideInFromLeft(float widths, float seconds);
    Engine::Tween SlideOutToLeft(float widths, float seconds);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void LateUpdate() override {
        if (covered) UpdatePosition();
    }

private:
    void Punch(float scale);
    void UpdatePosition();
    Engine::Tween SlideTo(Base::Vector3 newOffset, float seconds);

    static constexpr int Unknown = -1;
    static constexpr float AnimationSpeed = 0.07f; // seconds of each step of a punch

    Engine::Ref<Engine::Text> mainStatValue, secondaryStatValue;
    Engine::Ref<Engine::SceneObject> iconContainer;
    Engine::Ref<Engine::Button> button;
    std::string countFx = "ui/Sparks"; // effect over the icon for a gain
    /// For Appear() and Disappear(): distance of the hidden position above the normal one, how far the counter
    /// overshoots below that (both in canvas units), and seconds.
    float hidePosition = 100, bouncePower = 10, appearDuration = 0.3f;
    bool coversOther = false; // lies over the counter with the same icon on the screen below
    int count = Unknown, inFlight = 0;
    std::optional<Base::Vector3> restPosition; // normal position while `offset` is not 0
    Base::Vector3 offset;                      // current distance from the normal position
    Engine::Ref<MetaScreenStatisticsContainer> covered;
};

} // namespace Dodi
