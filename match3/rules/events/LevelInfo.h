#pragma once

#include "match3/rules/boosters/MetaGameComponent.h"
#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

class IEmitPreset;

class LevelInfoCheatBoardComponentData : public BoardComponentData<LevelInfoCheatBoardComponentData> {
public:
    static constexpr std::string_view Name = "CheatPanel", Guid = "817529E5-C9BD-4D04-85B4-5D2E94E58737";
};

/// Lists for developers which objects are on the board, and which ones its spawners can create. Inactive until
/// InitLevelInfoCache() is called.
class ILevelInfoCheatBoardComponent : public BoardComponent<LevelInfoCheatBoardComponentData> {
public:
    /// Number of equal objects; 0 if none is left.
    struct ObjectInfoData {
        std::shared_ptr<const IEntityData> ObjectData;
        int Count;
    };

    mutable Base::Signal<> BoardCacheChanged, SpawnerCacheChanged;

    using BoardComponent::BoardComponent;

    void InitLevelInfoCache();

    const std::vector<ObjectInfoData>& CacheObjectInfo() const { return objects; }
    const std::vector<std::shared_ptr<ICellObjectData>>& SpawnerObjects() const { return spawnable; }
    LevelCompletionReward GetCurrentLevelCompletionReward() const;

private:
    void Count(const ICellObject& object, int change);
    void ListSpawnable();

    bool isEnabled = false;
    std::vector<ObjectInfoData> objects;
    std::vector<std::shared_ptr<ICellObjectData>> spawnable; // by the spawners of the level
};

class LevelInfoCheatBoardComponentFeature
    : public BoardComponentFeature<LevelInfoCheatBoardComponentFeature, ILevelInfoCheatBoardComponent> {
public:
    static constexpr std::string_view Guid = "6FF7A2F8-79E0-4F95-A4DF-EB9458BABE38";
};

/// Activates the ILevelInfoCheatBoardComponent.
class StartLevelInfoCommand : public Command<StartLevelInfoCommand> {
public:
    static constexpr std::string_view FeatureName = "StartLevelInfoCommand",
                                      Guid = "1E2731A7-F939-4C44-B6D8-534CEEE1B027",
                                      FeatureGuid = "E4A30322-B530-448C-AF95-5315CC3E115B";
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
