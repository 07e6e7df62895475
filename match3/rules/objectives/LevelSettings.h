#pragma once

#include "match3/rules/objectives/LevelType.h"
#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class LevelSettingsBoardComponentData : public BoardComponentData<LevelSettingsBoardComponentData> {
public:
    static constexpr std::string_view Name = "LevelSettings", Guid = "EFF009EC-45B2-4665-924B-5847FF9ECD5A";
    DifficultyType Difficulty = DifficultyType::Normal;
    std::int32_t NumberLoseForSimplify = 0; // lost attempts until it gets easier
    std::int32_t SimplifyFactor = 50; // percent to which the chances of all colours but one are reduced; 0 = never
    LevelType Type = LevelType::Common;

    std::uint8_t Version() const override { return 3; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Type and difficulty of the level, and when it becomes easier for a player who keeps losing it. Only holds these
/// settings; other classes apply them.
class ILevelSettingsBoardComponent : public BoardComponent<LevelSettingsBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    DifficultyType Difficulty() const { return Data().Difficulty; }
    int NumberLoseForSimplify() const { return Data().NumberLoseForSimplify; }
    int SimplifyFactor() const { return Data().SimplifyFactor; }
    LevelType Type() const { return Data().Type; }

    /// For the editor.
    void ChangeSettings(const LevelSettingsBoardComponentData& settings) { Data() = settings; }
};

class LevelSettingsBoardComponentFeature
    : public BoardComponentFeature<LevelSettingsBoardComponentFeature, ILevelSettingsBoardComponent> {
public:
    static constexpr std::string_view Guid = "F0F82B91-AF0A-4C68-9715-73ED02CBBC44";
    std::int32_t MaxWidth = 9, MaxHeight = 11; // the board of a bank may be higher

    bool WorkInEditor() const override { return true; }
    std::shared_ptr<IBoardComponentData> DefaultData() const override;
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;

protected:
    void CheckComponentState(const ILevelSettingsBoardComponent& component, ProblemList& reporter) const override;
};

/// Null for rules without such settings.
const ILevelSettingsBoardComponent* FindLevelSettings(const Board& board);
DifficultyType DifficultyOf(const Board& board);
/// Returns the type of the level. A level with a bonus goal is a bonus level, whatever its settings say.
LevelType TypeOf(const Board& board);
bool IsBankLevel(const Board& board);

} // namespace Puzzle::Match3
