#pragma once

#include "base/Function.h"
#include "engine/net/Web.h"
#include "match3/editor/EditedLevel.h"
#include "match3/editor/SheetsKey.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Puzzle {
class LevelChain;
}

namespace Puzzle::Match3 {

/// A table in the cloud. Cells are texts; what looks like a number is one there.
class ISheetsProvider {
public:
    using Rows = std::vector<std::vector<std::string>>;

    virtual ~ISheetsProvider() = default;
    /// None when the table cannot be read.
    virtual void TryGet(const std::string& range, std::function<void(std::optional<Rows>)> done) = 0;
    virtual void TryUpdate(const std::string& range, const Rows& values, std::function<void(bool)> done) = 0;
};

/// Speaks to a service that keeps tables. Where it is, and which table, are settings.
class SheetsClient final : public ISheetsProvider {
public:
    static constexpr std::string_view AddressKey = "LevelSheets.Address", TableKey = "LevelSheets.Table";

    SheetsClient() = default;
    SheetsClient(const SheetsClient&) = delete;
    /// Nobody hears of what is still under way.
    ~SheetsClient() override { request.Abort(); }

    void TryGet(const std::string& range, std::function<void(std::optional<Rows>)> done) override;
    void TryUpdate(const std::string& range, const Rows& values, std::function<void(bool)> done) override;

private:
    /// A new one breaks off the one before.
    void Send(Engine::WebRequest newRequest, Engine::Web::Handler handler);

    SheetsKey key;
    Engine::WebHandle request;
};

/// Keeps a table of all levels of a chain: designers balance moves and difficulty there, and take them over from it.
class LevelSheet final {
public:
    static constexpr std::string_view SheetName = "LevelsData", ChainName = "test"; // it has room for one chain
    using Row = std::vector<std::string>;
    using Done = std::function<void(const std::string& /*how it went*/)>;

    LevelSheet(ISheetsProvider& sheets, std::shared_ptr<const GameRules> rules);

    /// From name and number to the kinds of elements: columns A to W.
    static Row PrepareLevelData(const Game& game, const std::string& name, int number);

    /// The table is written anew.
    void Upload(LevelChain& chain, Done done);
    /// Levels that differ from their row are changed and stored.
    void Download(LevelChain& chain, Done done);

private:
    /// As the row has it. Answers whether it is another one now, and to be stored.
    bool ChangeLevel(LevelChain& chain, const Row& row);

    ISheetsProvider& sheets;
    EditedLevel level;
};

} // namespace Puzzle::Match3
