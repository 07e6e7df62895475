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

/// Those that have a picture: nobody could tell what the others are. The log names them.
std::vector<RewardInfo> WithPictures(std::span<const RewardInfo> rewards);

/// Null when nobody has drawn it, and the log says so.
std::shared_ptr<Engine::Sprite> UsualPicture(const RewardInfo& reward);

/// Some features have more pictures of a type than one. Null: it is the usual one.
struct RewardPictures {
    std::map<std::string, std::function<std::shared_ptr<Engine::Sprite>(const RewardInfo&)>> OfType;
};

/// Short: "1000", "60m", "26h". Exact, for what is on sale: "1 000", "26h 5m". Hours: "1h", "26h".
enum class AmountStyle : std::uint8_t { Short, Exact, Hours };
ENUM_NAMES(AmountStyle, Short, Exact, Hours);

/// "50", "x3", "15m" or "2h".
std::string AmountText(const RewardInfo& reward, AmountStyle style = AmountStyle::Short);

/// A reward: its picture, and how much or how long. `ui/Reward` has one.
class RewardView final : public Engine::Component {
public:
    /// An event may have a picture of its own for it.
    void Show(const RewardInfo& newReward, const std::shared_ptr<Engine::Sprite>& ownPicture = {});
    /// Something else, that is won in levels.
    void Show(std::shared_ptr<Engine::Sprite> what, const std::string& amount);
    const RewardInfo& Reward() const { return reward; }
    bool HasOwnPicture() const { return hasOwnPicture; }
    void ShowAmount(bool isShown) const;
    /// None: it keeps its own.
    void SetTextMaterial(const std::shared_ptr<Engine::Material>& material) const;
    /// The number comes late and runs up from nothing.
    Engine::Sequence CountUp();
    /// Something shines behind it until it leaves. The original is a template.
    void AddGlow(const Engine::SceneObject& original, float scale);
    /// Nothing when there is none.
    Engine::Tween HideGlow() const;

    Engine::Image& Icon() const { return *icon; }
    Engine::Text& Number() const { return *text; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Write(const RewardInfo& what) const;

    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::SceneObject> timerBadge;
    Engine::Ref<Engine::SceneObject> glow;
    Engine::Ref<RewardViewVariantsSelector> variants; // in place of picture and text, for coins; may be missing
    AmountStyle style = AmountStyle::Short;
    bool drawOneCount = true; // also a single one has its number
    // Of a number that runs up: when it comes and how long it runs, when and how it grows, and what is seen with it.
    float showDelay = 0.5f, showDuration = 0.5f;
    float scaleDelay = 0.5f, scaleDuration = 0.5f;
    Base::Curve scaleCurve = Base::Curve::Constant(1);
    float showFxDelay = 0.5f;
    std::string fx = "ui/Sparks";
    RewardInfo reward;
    bool hasOwnPicture = false;
};

/// What is heard and felt when something has landed, where it is not for the place to say.
struct RewardGreeting {
    std::optional<std::string> arrivalSound;
    std::optional<Engine::Haptic> arrivalHaptic;
    void Describe(Base::Fields& f) { FIELDS(f, arrivalSound, arrivalHaptic); }
};

/// A place on the screen to which rewards fly: a counter, or the button of the next level.
class RewardTarget final : public Engine::Component {
public:
    /// For a place that counts by itself: it shows no more than this until the rest has landed, and so much has.
    Base::Signal<int> Limited, Landed;

    /// Null when there is none to be seen.
    static RewardTarget* Find(const RewardInfo& reward);

    bool Takes(const RewardInfo& reward) const;
    /// It has arrived.
    void Receive(const RewardInfo& reward, bool isLast = false, const RewardGreeting& greeting = {}) const;
    /// The counter that it is a part of; null when it is none.
    MetaScreenStatisticsContainer* Counter() const;
    /// For a counter of coins that no template has made one.
    void CountCoins();
    /// What is still to arrive is not counted yet.
    void ShowAtMost(int count) const;

    void Describe(Base::Fields& f) override {
        FIELDS(f, rewardTypes, isCounted, hasFinale, arrivalSound, arrivalHaptic);
    }

private:
    std::vector<std::string> rewardTypes; // "Type Subtype", the type alone, or "LevelButton" for all that levels use
    bool isCounted = false;               // the counter goes up with what arrives
    bool hasFinale = true;                // whoever leads to the next level feels the last one the most
    std::string arrivalSound = "HudStarEarn";
    Engine::Haptic arrivalHaptic = Engine::Haptic::Medium;
};

/// Fills the object with a view of each, in place of what was there. Its layout gives them their places.
std::vector<Engine::Ref<RewardView>> ShowRewards(Engine::SceneObject& parent, const RewardView& original,
                                                 std::span<const RewardInfo> rewards);
/// The original is a template.
std::vector<Engine::Ref<RewardView>> ShowRewards(Engine::SceneObject& parent, const char* original,
                                                 std::span<const RewardInfo> rewards);

/// Says in a bubble what there is to win at a place, and what for.
void ListRewards(RewardListTooltip& bubble, const RewardView& original, std::span<const RewardInfo> rewards,
                 const Engine::SceneObject& about, const std::string& text = {});
/// The same for things that are no rewards. The bubble is still to be shown.
void ListItems(RewardListTooltip& bubble, const RewardView& original,
               std::span<const std::shared_ptr<Engine::Sprite>> items, const std::string& amount);

} // namespace Dodi
