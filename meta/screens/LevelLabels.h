#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"
#include "engine/text/Text.h"
#include "online/configs/FeatureConfig.h"

#include <map>
#include <span>

namespace Dodi {

class FeaturesManager;

/// Bonuses of the next level that a label can announce.
enum class Match3LevelLabelsType : std::int32_t {
    None,
    X2,
    PersonalReward,
    MissionBonus,
    ImpassableLevelReward,
    BackToGameReward
};
ENUM_NAMES(Match3LevelLabelsType, None, X2, PersonalReward, MissionBonus, ImpassableLevelReward, BackToGameReward);

/// Where a label is shown: in the window before the level, or on the level button.
enum class Match3LevelLabelsAvailabilityType : std::int32_t { None, LevelBriefing, PlayButton };
ENUM_NAMES(Match3LevelLabelsAvailabilityType, None, LevelBriefing, PlayButton);

/// Implemented by features that give extra moves, to tell which label explains them.
class ILevelLabelProvider {
public:
    virtual Match3LevelLabelsType LevelLabel() const = 0;
    /// Address of a template for this label; empty = the usual icon.
    virtual std::string LevelLabelView() const { return ""; }

protected:
    ~ILevelLabelProvider() = default;
};

/// Priority of each label, and where it may be shown. Each place has room for one label.
class ABMatch3LevelStickersConfig final : public ZephOnline::RemoteConfigWithInstance<ABMatch3LevelStickersConfig> {
public:
    struct Match3LevelLabelInfo {
        Match3LevelLabelsType Type = Match3LevelLabelsType::None;
        std::int32_t Priority = 0;
        std::vector<Match3LevelLabelsAvailabilityType> AvailabilityTypes;
        void Describe(Base::Fields& f) { FIELDS(f, Type, Priority, AvailabilityTypes); }
    };
    std::vector<Match3LevelLabelInfo> match3LevelLabelInfos;

    Match3LevelLabelsType GetHighestType(std::span<const Match3LevelLabelsType> available,
                                         Match3LevelLabelsAvailabilityType place) const;
    void Describe(Base::Fields& f) override;
};

/// Parent of the icons of all labels. Each icon has the name of its label.
class LevelLabelIcons final : public Engine::Component {
public:
    /// Uses the features' own templates for their icons.
    void AddLabels(const FeaturesManager& features);

private:
    void AddLabel(Match3LevelLabelsType label, const std::string& view);

    std::map<Match3LevelLabelsType, std::string> views;
};

/// Shows one label. X2 is shown by the object `x2`, if there is one, all others by `moves` with their icon.
void ShowLevelLabel(Match3LevelLabelsType label, Engine::SceneObject* x2, Engine::SceneObject& moves,
                    const Engine::SceneObject& icons);

/// Returns the label with the highest priority for this place. X2 is only possible if the next level `isDouble`.
Match3LevelLabelsType FindLevelLabel(const FeaturesManager& features, Match3LevelLabelsAvailabilityType place,
                                     bool isDouble = false);

/// Label below a level's window. It shows how many moves are added to the level, with an icon of where they come from.
class ExtraMovesLabel final : public Engine::Component {
public:
    /// Hides the label if there is nothing to announce.
    void Show(const FeaturesManager& features, int moves) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::SceneObject> icons;
};

} // namespace Dodi
