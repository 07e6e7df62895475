#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

/// Result of a bot's attempt at a level.
struct BotAttemptResult {
    struct Goal {
        std::string Name; // "CellObject:Chip"
        bool IsForWin;    // else the level is lost by it
        int Progress, InitialValue;
    };

    int LevelIndex = 0; // in its chain, from 1
    std::string Level = "none";
    int Attempt = 1;
    bool Win = false;
    bool HasEnded = true; // false: the bot has given up
    int MovesLeft = 0;
    std::vector<Goal> Status;

    std::vector<int> Choices;                // number of possible moves in each turn
    std::map<std::pair<int, int>, int> Gaps; // empty cells, with the number of turns in which they were empty
};

/// Handles the results of attempts.
class IBotAttemptProcess {
public:
    virtual ~IBotAttemptProcess() = default;
    virtual void Process(const BotAttemptResult& result) = 0;
};

/// Writes a line for each attempt to a new file. The file is in the folder "BotDatabase" beside `resultFolder`, and
/// each line is written at once.
class CsvBotAttemptProcess final : public IBotAttemptProcess {
public:
    /// Throws if the file can't be written.
    explicit CsvBotAttemptProcess(const std::string& resultFolder);
    void Process(const BotAttemptResult& result) override;
    /// Like Process(), but without a message in the log.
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
    /// Percentage of the wins that needed one of the last three moves.
    int CloseWinsInPercent() const;
    /// Median of the number of possible moves.
    int MedianChoices() const;
    /// Cells that were empty in at least two of five turns, because no pieces get there.
    std::vector<std::string> OftenEmptyCells() const;
    /// Returns a text such as "test/0015.bytes: won 12 of 20 (60%), 33% of them with the last 3 moves, 2.6 moves
    /// left on average; median of 17 possible moves; missing goals per loss: 7.1 CellObject:Chip".
    std::string ToText() const;

private:
    struct Missing {
        std::string Name;
        std::int64_t Count;
    };

    std::string level;
    int attempts = 0, wins = 0, closeWins = 0, unfinished = 0, movesLeft = 0;
    std::vector<Missing> missing; // in lost attempts
    std::vector<int> choices;     // of all turns
    std::map<std::pair<int, int>, int> gaps;
};

/// Returns the text of `bot`, followed by how often the other two win.
std::string Compare(const BotSummary& bot, const BotSummary& casual, const BotSummary& beginner);

} // namespace Puzzle::Match3
