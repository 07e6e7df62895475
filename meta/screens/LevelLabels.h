#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"
#include "online/configs/FeatureConfig.h"

#include <map>
#include <span>

namespace Dodi {

class MainManager;

/// What makes the next level better than it is by itself.
enum class Match3LevelLabelsType : std::int32_t {
    None,
    X2,
    PersonalReward,
    MissionBonus,
    ImpassableLevelReward,
    BackToGameReward
};
ENUM_NAMES(Match3LevelLabelsType, None, X2, PersonalReward, MissionBonus, ImpassableLevelReward, BackToGameReward);

/// Where the player is told of it.
enum class Match3LevelLabelsAvailabilityType : std::int32_t { None, LevelBriefing, PlayButton };
ENUM_NAMES(Match3LevelLabelsAvailabilityType, None, LevelBriefing, PlayButton);

/// A feature that gives moves before a level says here what for.
class ILevelLabelProvider {
public:
    virtual Match3LevelLabelsType LevelLabel() const = 0;
    /// A template that stands there then; empty for the usual picture.
    virtual std::string LevelLabelView() const { return ""; }

protected:
    ~ILevelLabelProvider() = default;
};

/// There is room for one label in each place: the one with the highest priority that may stand there.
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

/// The pictures of all that there are, each under the name of its label.
class LevelLabelIcons final : public Engine::Component {
public:
    /// A feature has a template of its own for it.
    void AddLabel(Match3LevelLabelsType label, const std::string& view);

private:
    std::map<Match3LevelLabelsType, std::string> views;
};

/// Shows what stands for it: the double, if that has a place of its own, or the moves with the icon that has its name.
void ShowLevelLabel(Match3LevelLabelsType label, Engine::SceneObject* x2, Engine::SceneObject& moves,
                    const Engine::SceneObject& icons);

/// The one to be shown now.
Match3LevelLabelsType FindLevelLabel(MainManager& game, Match3LevelLabelsAvailabilityType place);

} // namespace Dodi
