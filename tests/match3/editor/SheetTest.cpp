/*
 * Checks the exchange of level data with an online table. LevelSheet turns a chain into rows and
 * back through ISheetsProvider, whose part is played by a table in memory or by SheetsClient
 * talking to a local server. An upload writes the number of levels to C1 and one row per level
 * from row 3 on; a download uses that number to choose the rows it reads. Tests of the client have
 * to run the application until the answer arrives.
 */
#include "base/Text.h"
#include "engine/app/Device.h"
#include "engine/content/Json.h"
#include "engine/files/Base64.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "match3/editor/EditorRules.h"
#include "match3/editor/LevelSheet.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "puzzle/data/LevelData.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using testing::ElementsAre;

namespace {

/// Sheet that answers at once.
struct Table final : ISheetsProvider {
    // Ranges are found by their exact text, not by overlap: what is stored as A3:W4 isn't found as
    // A3:I5. A range that was not stored counts as a failed read.
    std::map<std::string, Rows> ranges;

    void TryGet(const std::string& range, std::function<void(std::optional<Rows>)> done) override {
        const auto found = ranges.find(range);
        done(found == ranges.end() ? std::nullopt : std::optional(found->second));
    }
    void TryUpdate(const std::string& range, const Rows& values, std::function<void(bool)> done) override {
        ranges[range] = values;
        done(true);
    }
};

} // namespace

TEST(LevelSheet, ExportedLevelsCanBeImported) {
    TestApplication app{"build/content"};
    LevelRepository levels(std::make_shared<FileBasedRepositoryBackend>(TestApplication::Folder() + "/levels", true),
                           LevelReader());
    LevelChain& chain = levels.NewChain("test");
    const auto level = ReadLevelText("moves 28\ngoal 16 ice\ncolors red yellow green blue\ni = ice 2, chip\nboard\n"
                                     "*****\niiiii\niiiii\n.....\n");
    for (const char* name : {"0012.bytes", "0015.bytes"}) chain.AddLast(*level, name);
    Table table;
    LevelSheet sheet(table, GameLevelRules());
    std::string result;
    const auto onDone = [&](const std::string& text) { result = text; };

    sheet.Upload(chain, onDone);
    EXPECT_EQ(result, "2 levels were sent");
    EXPECT_EQ(table.ranges["LevelsData!C1"][0][0], "2");
    // Two levels fill rows 3 and 4, and columns A to W make the 23 cells checked below. Cell 7,
    // counting from 0, holds the moves.
    auto rows = table.ranges["LevelsData!A3:W4"];
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_THAT(rows[0], ElementsAre("0012.bytes", "1", "4", "Ice", "", "16", "", "28", "", "", "", "", "", "", "", "2",
                                     "", "", "", "", "", "", ""));

    for (auto& row : rows) row.resize(9);
    rows[0][7] = "25";
    rows[1][7] = "many"; // not a number: the level stays as it is
    // The chain has no such level, and the row is shorter than nine cells.
    rows.push_back({"0099.bytes", "3", "", "", "", "", "", "9"});
    table.ranges["LevelsData!C1"] = {{"3"}};
    table.ranges["LevelsData!A3:I5"] = rows;
    sheet.Download(chain, onDone);
    // Only 0012 counts: 0015 has no valid number of moves, and 0099 isn't in the chain.
    EXPECT_EQ(result, "1 of 3 levels were changed");
    EditedLevel changed(GameLevelRules(), LevelReader(), ContentVersion());
    changed.Open(levels.TryFindLevel("test/0012.bytes")->Data());
    EXPECT_EQ(LevelSheet::PrepareLevelData(changed.Game(), "", 1)[7], "25");
    EXPECT_EQ(FindLevelSettings(changed.Board())->SimplifyFactor(), 0)
        << "a value that the table doesn't have must not change";

    Engine::Files::Write(TestApplication::Folder() + "/levels/test/0015.bytes", "damaged");
    sheet.Upload(chain, onDone);
    EXPECT_THAT(result, testing::HasSubstr("cannot be read"));
    // The failed upload left the count at 3. Now 0012 already has 25 moves, 0015 is damaged and
    // 0099 is missing, so nothing changes.
    sheet.Download(chain, onDone);
    EXPECT_EQ(result, "0 of 3 levels were changed");
}

/// A bank level must stay one when its difficulty is downloaded: in a level of another type, its vault can't be opened.
TEST(LevelSheet, KeepsTheTypeOfBankLevels) {
    TestApplication app{"build/content"};
    LevelRepository levels(std::make_shared<FileBasedRepositoryBackend>(TestApplication::Folder() + "/levels", true),
                           LevelReader());
    LevelChain& banks = levels.NewChain("banks");
    banks.AddLast(*MakeBankLevel(), "0001.bytes");
    Table table;
    // The last two cells set 25 moves and difficulty 2, which is read back below as SuperHard.
    table.ranges = {{"LevelsData!C1", {{"1"}}},
                    {"LevelsData!A3:I3", {{"0001.bytes", "1", "", "", "", "", "", "25", "2"}}}};
    std::string result;
    LevelSheet(table, GameLevelRules()).Download(banks, [&](const std::string& text) { result = text; });
    EXPECT_EQ(result, "1 of 1 levels were changed");
    EditedLevel changed(GameLevelRules(), LevelReader(), ContentVersion());
    changed.Open(levels.TryFindLevel("banks/0001.bytes")->Data());
    EXPECT_EQ(DifficultyOf(changed.Board()), DifficultyType::SuperHard);
    EXPECT_TRUE(IsBankLevel(changed.Board()));
}

TEST(LevelSheet, UsesTheConfiguredService) {
    TestApplication app;
    std::string request;
    LocalServer server([&](const std::string& received) {
        request = received;
        // The number 12 has to arrive as the text "12", because rows hold texts.
        return LocalServer::Reply(200, received.starts_with("PUT") ? R"({"updatedCells": 1})"
                                                                   : R"({"values": [[12, "a"]]})");
    });
    app.preferences.SetText(SheetsClient::AddressKey, server.Address("/sheets"));
    app.preferences.SetText(SheetsClient::TableKey, "our table");
    SheetsClient client;

    std::optional<ISheetsProvider::Rows> result;
    client.TryGet("LevelsData!C1", [&](auto rows) { result = rows; });
    // The answer comes over a real connection, so frames have to run until the callback is called.
    app.RunUntil([&] { return result.has_value(); });
    EXPECT_EQ(result, (ISheetsProvider::Rows{{"12", "a"}}));
    // The space and the exclamation mark must be escaped as %20 and %21. The blank at the end
    // shows that no query follows the path.
    EXPECT_TRUE(request.starts_with("GET /sheets/our%20table/values/LevelsData%21C1 ")) << request;

    bool isWritten = false;
    client.TryUpdate("LevelsData!C1", {{"7"}}, [&](bool isDone) { isWritten = isDone; });
    app.RunUntil([&] { return isWritten; });
    EXPECT_TRUE(request.starts_with("PUT /sheets/our%20table/values/LevelsData%21C1?valueInputOption=USER_ENTERED "));
    EXPECT_TRUE(request.ends_with(R"("values":[["7"]]})")) << request;
}

/// The designer gives permission once; the key is stored.
TEST(LevelSheet, DesignerAuthorisesItInTheBrowser) {
    TestApplication app;
    std::vector<std::string> requests;
    // A POST asks for a key and gets one; other requests are taken as reads of the table and get a
    // value.
    LocalServer server([&](const std::string& request) {
        requests.push_back(request);
        return LocalServer::Reply(200, request.starts_with("POST")
                                           ? R"({"access_token": "key", "refresh_token": "more", "expires_in": 3600})"
                                           : R"({"values": [["7"]]})");
    });
    const std::string credentials = app.settings.dataFolder + "/credentials.json";
    Engine::Files::Write(
        credentials, Engine::Json::Object({{"installed", Engine::Json::Object({{"client_id", "editor"},
                                                                               {"client_secret", "secret"},
                                                                               {"auth_uri", server.Address("/ask")},
                                                                               {"token_uri", server.Address("/")}})}})
                         .ToText());
    app.preferences.SetText(SheetsKey::CredentialsKey, credentials);
    app.preferences.SetText(SheetsClient::AddressKey, server.Address("/sheets"));
    int openedPages = 0;
    std::string challenge;
    // Plays the browser and the designer: reads the values from the page's address and calls the
    // editor back with a code.
    app.device.openPage = [&](const std::string& page) {
        ++openedPages;
        const auto valueOf = [&](const std::string& name) {
            // The 2 stands for & and =. If the value is the last one, find() gives npos and
            // substr() simply takes the rest.
            const auto from = page.find("&" + name + "=") + name.size() + 2;
            return page.substr(from, page.find('&', from) - from);
        };
        challenge = valueOf("code_challenge");
        // The port is what follows the last colon, which is written as %3A.
        const std::string callbackAddress =
            "http://127.0.0.1:" + valueOf("redirect_uri").substr(valueOf("redirect_uri").rfind('A') + 1);
        // An answer with another state must be ignored and must not end the wait for the right
        // one: the code sent later is "yes".
        app.web.Send({.address = callbackAddress + "/?state=another&code=stolen"}, {});
        app.web.Send({.address = callbackAddress + "/?state=" + valueOf("state") + "&code=yes"}, {});
        return true;
    };
    // A new client is built in each turn, so the second can't use a key that the first holds in
    // memory.
    for (int clients = 0; clients < 2; ++clients) {
        SheetsClient client;
        std::optional<ISheetsProvider::Rows> result;
        client.TryGet("LevelsData!C1", [&](auto rows) { result = rows; });
        app.RunUntil([&] { return result.has_value(); });
        EXPECT_THAT(requests.back(), testing::HasSubstr("Authorization: Bearer key"));
    }
    EXPECT_EQ(openedPages, 1) << "the second client has to use the stored key";
    // One request for the key and two reads of the table.
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_THAT(requests[0], testing::HasSubstr("grant_type=authorization_code&code=yes&"));

    const std::string parameter = "&code_verifier=";
    const auto from = requests[0].find(parameter) + parameter.size();
    const std::string verifier = requests[0].substr(from, requests[0].find('&', from) - from);
    // The challenge is the SHA-256 hash of the verifier in the URL form of Base64. Its 32 bytes
    // give 43 characters without padding, so - and _ are turned back to + and /, and one = is
    // added to reach 44.
    std::ranges::replace(challenge, '-', '+');
    std::ranges::replace(challenge, '_', '/');
    EXPECT_EQ(Base::BytesToHex(Engine::FromBase64(challenge + "=").value()),
              Modules::General::HashUtilities::Sha256Hash(verifier));
}
