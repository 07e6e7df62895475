#pragma once

#include "app/economy/RewardEnroller.h"
#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/sound/Haptics.h"

namespace Engine {
class Image;
class Material;
class Text;
} // namespace Engine

namespace Dodi {

class MetaScreenStatisticsContainer;
class RewardListTooltip;
class RewardViewVariantsSelector;

/// The pictures of rewards, by "Type Subtype" or by the type alone.
class RewardIconsConfig final : public Engine::Config {
public:
    std::map<std::string, std::shared_ptr<Engine::Sprite>> icons;

    std::shared_ptr<Engine::Sprite> Find(const RewardInfo& reward) const;
    void Describe(Base::Fields& f) override { FIELDS(f, icons); }
};

/// Returns the rewards that have a picture: the player could not recognise the others. These are logged.
std::vector<RewardInfo> WithPictures(std::span<const RewardInfo> rewards);

/// Returns null, and logs an error, if there is no picture.
std::shared_ptr<Engine::Sprite> FindRewardSprite(const RewardInfo& reward);

/// Functions of features that have several pictures for a type of rewards. They return null for the usual picture.
struct RewardPictures {
    std::map<std::string, std::function<std::shared_ptr<Engine::Sprite>(const RewardInfo&)>> OfType;
};

/// Short: "1000", "60m", "26h". Exact, for what is on sale: "1 000", "1h", "26h 5m". Hours: "1h", "26h". All write
/// times such as "1h 45m" in full.
enum class AmountStyle : std::uint8_t { Short, Exact, Hours };
ENUM_NAMES(AmountStyle, Short, Exact, Hours);

/// Returns "50", "x3", "15m" or "2h".
std::string AmountText(const RewardInfo& reward, AmountStyle style = AmountStyle::Short);

/// Shows a reward: its picture, and its amount or time. `ui/Reward` is a template with it.
class RewardView final : public Engine::Component {
public:
    /// `ownPicture`: picture of an event, in place of the usual one.
    void Show(const RewardInfo& newReward, const std::shared_ptr<Engine::Sprite>& ownPicture = {});
    /// Shows something that is no reward, but is won in levels.
    void Show(std::shared_ptr<Engine::Sprite> picture, const std::string& amount);
    const RewardInfo& Reward() const { return reward; }
    bool HasOwnPicture() const { return hasOwnPicture; }
    void ShowAmount(bool isShown) const;
    /// Does nothing if `material` is null, or for rewards that last for some time if `hasStaticTextStyle` is set.
    void SetTextMaterial(const std::shared_ptr<Engine::Material>& material) const;
    /// Returns an animation in which the number appears late, and counts up from 0.
    Engine::Sequence CountUp();
    /// Adds a glow behind the reward. `original` is a template.
    void AddGlow(const Engine::SceneObject& original, float scale);
    /// Returns an empty tween if there is no glow.
    Engine::Tween HideGlow() const;

    Engine::Image& Icon() const { return *icon; }
    Engine::Text& Number() const { return *text; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void WriteAmount(const RewardInfo& shownReward) const;

    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::SceneObject> timerBadge;
    Engine::Ref<Engine::SceneObject> glow;
    Engine::Ref<RewardViewVariantsSelector> variants; // in place of picture and text, for coins; may be missing
    AmountStyle style = AmountStyle::Short;
    bool drawOneCount = true;        // shows the number 1, too
    bool hasStaticTextStyle = false; // SetTextMaterial() doesn't change the text of rewards that last for some time
    // For CountUp(), in seconds: when the number appears and how long it counts; when it grows, how long and how; and
    // when the effect is played.
    float showDelay = 0.5f, showDuration = 0.5f;
    float scaleDelay = 0.5f, scaleDuration = 0.5f;
    Base::Curve scaleCurve = Base::Curve::Constant(1);
    float showFxDelay = 0.5f;
    std::string fx = "ui/Sparks";
    RewardInfo reward;
    bool hasOwnPicture = false;
};

/// Sound and haptics for the arrival of a reward, if they replace those of the target.
struct RewardGreeting {
    std::optional<std::string> arrivalSound;
    std::optional<Engine::Haptic> arrivalHaptic;
    void Describe(Base::Fields& f) { FIELDS(f, arrivalSound, arrivalHaptic); }
};

/// Place on the screen to which rewards fly: a counter, or the button that starts the next level.
class RewardTarget final : public Engine::Component {
public:
    /// For places that count by themselves: they must show no more than this until the rest has landed.
    Base::Signal<int> Limited;
    /// Raised when a reward, or a portion of it, has arrived.
    Base::Signal<const RewardInfo&> Landed;

    /// Returns null if the player can see no target for the reward.
    static RewardTarget* Find(const RewardInfo& reward);

    bool Takes(const RewardInfo& reward) const;
    /// Must be called when a reward has arrived.
    void Receive(const RewardInfo& reward, bool isLast = false, const RewardGreeting& greeting = {}) const;
    /// Returns the counter that the target is a part of, or null.
    MetaScreenStatisticsContainer* Counter() const;
    /// Makes this a target for coins, if its template doesn't.
    void AcceptCoins();
    /// Lowers the number of the counter to `count`, because the rest is still to arrive.
    void ShowAtMost(int count) const;

    void Describe(Base::Fields& f) override {
        FIELDS(f, rewardTypes, isCounted, hasFinale, arrivalSound, arrivalHaptic);
    }

private:
    std::vector<std::string> rewardTypes; // "Type Subtype", the type alone, or "LevelButton" for all that levels use
    bool isCounted = false;               // the counter goes up with what arrives
    bool hasFinale = true;                // the button that starts the next level reacts more to the last reward
    std::string arrivalSound = "HudStarEarn";
    Engine::Haptic arrivalHaptic = Engine::Haptic::Medium;
};

/// Fills an object with a view of each reward, in place of what was there. Its layout places them.
std::vector<Engine::Ref<RewardView>> ShowRewards(Engine::SceneObject& parent, const RewardView& original,
                                                 std::span<const RewardInfo> rewards);
/// `original` is the address of a template.
std::vector<Engine::Ref<RewardView>> ShowRewards(Engine::SceneObject& parent, const char* original,
                                                 std::span<const RewardInfo> rewards);

/// Shows rewards in a tooltip that points to `target`, with a text.
void ListRewards(RewardListTooltip& tooltip, const RewardView& original, std::span<const RewardInfo> rewards,
                 const Engine::SceneObject& target, const std::string& text = {});
/// Like ListRewards(), but for pictures of other things. The caller has to show the tooltip.
void ListItems(RewardListTooltip& tooltip, const RewardView& original,
               std::span<const std::shared_ptr<Engine::Sprite>> items, const std::string& amount);

} // namespace Dodi
