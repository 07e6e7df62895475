#pragma once

#include "puzzle/features/Command.h"
#include "puzzle/values/Time.h"

namespace OrderedSerializer {
class DataClasses;
}
namespace Puzzle {
class Game;
class GameRules;
class LevelData;
} // namespace Puzzle

// Recording of a played level. Games depend only on the calls that they get, so the same calls play the level again
// exactly as it was.
namespace Replays {

/// One recorded call of the game.
class ReplayStep : public OrderedSerializer::IDataStruct {
public:
    virtual void Invoke(Puzzle::Game& game) const = 0;
};

class StartStep final : public OrderedSerializer::DataClass<StartStep, ReplayStep> {
public:
    static constexpr std::string_view Guid = "1E9BDA0F-A550-41DF-BE7A-B043019E991E";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
    void Invoke(Puzzle::Game& game) const override;
};

class StopStep final : public OrderedSerializer::DataClass<StopStep, ReplayStep> {
public:
    static constexpr std::string_view Guid = "76FBEB08-8815-4998-9498-B08FCA17528D";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
    void Invoke(Puzzle::Game& game) const override;
};

class TickStep final : public OrderedSerializer::DataClass<TickStep, ReplayStep> {
public:
    static constexpr std::string_view Guid = "104EB2CA-FC47-4D49-9BAC-D56B36CD3176";
    explicit TickStep(Puzzle::DeltaTime dTime = {}) : dTime(dTime) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(dTime); }
    void Invoke(Puzzle::Game& game) const override;

private:
    Puzzle::DeltaTime dTime;
};

class ActionStep final : public OrderedSerializer::DataClass<ActionStep, ReplayStep> {
public:
    static constexpr std::string_view Guid = "9792F46C-FB7E-497E-961E-CF46E58F7BC2";
    explicit ActionStep(std::shared_ptr<const Puzzle::ICommand> command = {})
        : command(std::const_pointer_cast<Puzzle::ICommand>(std::move(command))) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddClass(command); }
    void Invoke(Puzzle::Game& game) const override;
    const Puzzle::ICommand* Command() const { return command.get(); }

private:
    std::shared_ptr<Puzzle::ICommand> command; // null if this version of the game doesn't know the command
};

class ReplayHistory final : public OrderedSerializer::DataClass<ReplayHistory> {
public:
    static constexpr std::string_view Guid = "3E3ECEB3-15CE-4654-A47D-D33A7F3E3539";

    std::vector<std::shared_ptr<ReplayStep>> Steps;
    std::int32_t Seed = 0;

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ReplayMeta final : public OrderedSerializer::DataClass<ReplayMeta> {
public:
    static constexpr std::string_view Guid = "D400E0DD-2F11-4591-AC14-3148058340E4";

    std::string Name;            // name of the file
    std::int64_t Stamp = 0;      // seconds since 1970
    std::string OriginalLevelId; // uid of the level
    std::string AppVersion, Platform, SystemLanguage;
    std::string OldRulesSettings; // only in older files, which have the settings here instead of in LevelData

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ReplayData final : public OrderedSerializer::DataClass<ReplayData> {
public:
    static constexpr std::string_view Guid = "F3167494-F109-461B-896D-86E988F96119";

    std::shared_ptr<Replays::ReplayMeta> ReplayMeta;
    std::shared_ptr<Puzzle::LevelData> LevelData; // with the random seed that was used
    std::shared_ptr<Puzzle::GameRules> Rules;
    std::shared_ptr<Replays::ReplayHistory> ReplayHistory;

    /// Settings of the rules as JSON; empty if there are none. They are stored in the meta data of the level.
    std::string RulesSettings() const;
    void SetRulesSettings(std::string settings);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    /// False if the file lacks a part, or has one that can't be read.
    bool CanBePlayed() const { return ReplayMeta && LevelData && Rules && ReplayHistory; }
};

/// Registers the classes that replays need besides those of levels and rules.
void AddReplayClasses(OrderedSerializer::DataClasses& classes);

} // namespace Replays
