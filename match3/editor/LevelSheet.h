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

/// Online table. Cells are texts; those that look like numbers become numbers in the table.
class ISheetsProvider {
public:
    using Rows = std::vector<std::vector<std::string>>;

    virtual ~ISheetsProvider() = default;
    /// `done` gets none if the table can't be read, or the range is empty.
    virtual void TryGet(const std::string& range, std::function<void(std::optional<Rows>)> done) = 0;
    virtual void TryUpdate(const std::string& range, const Rows& values, std::function<void(bool)> done) = 0;
};

/// Client of a web service for tables. Preferences contain its address and the id of the table.
class SheetsClient final : public ISheetsProvider {
public:
    static constexpr std::string_view AddressKey = "LevelSheets.Address", TableKey = "LevelSheets.Table";

    SheetsClient() = default;
    SheetsClient(const SheetsClient&) = delete;
    /// Cancels the request; its callback is never called.
    ~SheetsClient() override { request.Abort(); }

    void TryGet(const std::string& range, std::function<void(std::optional<Rows>)> done) override;
    void TryUpdate(const std::string& range, const Rows& values, std::function<void(bool)> done) override;

private:
    /// Cancels the previous request.
    void Send(Engine::WebRequest newRequest, Engine::Web::Handler handler);

    SheetsKey key;
    Engine::WebHandle request;
};

/// Exchanges the levels of a chain with an online table, in which designers balance moves and difficulty.
class LevelSheet final {
public:
    static constexpr std::string_view SheetName = "LevelsData", ChainName = "test"; // the table has room for one chain
    using Row = std::vector<std::string>;
    using Done = std::function<void(const std::string& /*how it went*/)>;

    LevelSheet(ISheetsProvider& sheets, std::shared_ptr<const GameRules> rules);

    /// Returns the row of a level: the columns A to W, from its name and number to the kinds of its elements.
    static Row PrepareLevelData(const Game& game, const std::string& name, int number);

    /// Overwrites the table.
    void Upload(LevelChain& chain, Done done);
    /// Changes and saves the levels that differ from their row.
    void Download(LevelChain& chain, Done done);

private:
    /// Changes a level as its row says. Returns whether it differs now, and has to be saved.
    bool ChangeLevel(LevelChain& chain, const Row& row);

    ISheetsProvider& sheets;
    EditedLevel level;
};

} // namespace Puzzle::Match3
