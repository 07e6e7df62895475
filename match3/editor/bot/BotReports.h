#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

/// How a bot has fared in a level.
struct BotAttemptResult {
    struct Goal {
        std::string Name; // "CellObject:Chip"
        bool IsForWin;    // or what the level is lost by
        int Progress, InitialValue;
    };

    int LevelIndex = 0; // in its chain, from 1
    std::string Level = "none";
    int Attempt = 1;
    bool Win = false, HasEnded = true; // without an end it was given up
    int MovesLeft = 0;
    std::vector<Goal> Status;

    std::vector<int> Choices;                // how many moves were possible, each time
    std::map<std::pair<int, int>, int> Gaps; // cells where nothing lay then, and how often
};

/// Does something with every attempt.
class IBotAttemptProcess {
public:
    virtual ~IBotAttemptProcess() = default;
    virtual void Process(const BotAttemptResult& result) = 0;
};

/// Writes a line for each into a file of its own in the folder "BotDatabase", beside the one that is given. What is
/// written stays, however it ends.
class CsvBotAttemptProcess final : public IBotAttemptProcess {
public:
    /// Throws when the file cannot be written.
    explicit CsvBotAttemptProcess(const std::string& resultFolder);
    void Process(const BotAttemptResult& result) override;
    /// The same without a word in the log.
    void Add(const BotAttemptResult& result) const;
    const std::string& File() const { return file; }

private:
    void Write(const std::string& line) const;

    const std::string session;
    std::string file;
};

class DebugLogBotAttemptProcess final : public IBotAttemptProcess {
public:
    void Process(const BotAttemptResult& result) override;
};

/// Adds up the attempts at one level.
class BotSummary final : public IBotAttemptProcess {
public:
    void Process(const BotAttemptResult& result) override;
    int Wins() const { return wins; }
    int WinsInPercent() const;
    /// Of the wins: those that took one of the last three moves.
    int CloseWinsInPercent() const;
    /// How many moves there are to choose from, typically.
    int Choices() const;
    /// Cells that are empty in two of five turns or more: nothing gets there.
    std::vector<std::string> Gaps() const;
    /// "test/0015.bytes: won 12 of 20 (60%), 33% of them in the end, with 2.6 moves left; 17 possible moves; lost for
    /// want of 7.1 CellObject:Chip".
    std::string ToText() const;

private:
    struct Missing {
        std::string Name;
        int Count;
    };

    std::string level;
    int attempts = 0, wins = 0, closeWins = 0, endless = 0, movesLeft = 0;
    std::vector<Missing> missing; // in lost attempts
    std::vector<int> choices;     // of all turns
    std::map<std::pair<int, int>, int> gaps;
};

/// The same of the best hand, and how often the others win.
std::string Compare(const BotSummary& bot, const BotSummary& casual, const BotSummary& beginner);

} // namespace Puzzle::Match3
