#include "base/Text.h"
#include "engine/files/Files.h"
#include "tests/OwnFolder.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <span>
#include <sys/wait.h>

using namespace Dodi;

namespace {

int Setting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

/// Game in which the player looks at the tabs of the home screen, goes into a level and comes back.
struct PlayedGame : GameWithFeatures {
    void TestBody() override {
        for (const char* tab : {"BankScreen", "LocationsScreen", "RatingScreen", "SettingsScreen", "MetaScreen"})
            Engine::Guarded("a button", [&] { game->ui.Tabs->ShowTab(tab); }), Play(0.5);
        Engine::Guarded("a button", [&] { ComeHome(); });
    }
};

/// Tries the templates of the home screen with typing mistakes.
struct WrongTemplates : testing::Test {
    const std::filesystem::path folder = OwnFolder("slips"), content = folder / "build/content";

    struct Template {
        std::filesystem::path file;
        std::string validText = Engine::Files::Read(file.string()).value();
        std::vector<std::size_t> ends = EndsOfWords(validText);

        static std::vector<std::size_t> EndsOfWords(const std::string& text) {
            std::vector<std::size_t> ends;
            for (std::size_t end = 0, begin; (begin = text.find('"', end)) != text.npos; ++end) {
                end = text.find('"', begin + 1);
                if (end > begin + 1) ends.push_back(end);
            }
            return ends;
        }
    };
    /// A typing mistake: the last letter of a word is missing.
    struct Typo {
        const Template* where;
        std::size_t word;

        void Apply() const {
            std::string text = where->validText;
            text.erase(where->ends[word] - 1, 1);
            Engine::Files::Write(where->file.string(), text);
        }
        void Restore() const { Engine::Files::Write(where->file.string(), where->validText); }
        std::string ToText() const {
            const std::size_t end = where->ends[word], begin = where->validText.rfind('"', end - 1);
            const auto line =
                1 + std::count(where->validText.begin(), where->validText.begin() + std::ptrdiff_t(end), '\n');
            return Base::Format("\n{0}, line {1}: {2}", where->file.stem().string(), line,
                                where->validText.substr(begin, end + 1 - begin));
        }
    };

    WrongTemplates() {
        create_directories(content);
        const auto shipped = std::filesystem::absolute("build/content");
        for (auto& entry : std::filesystem::directory_iterator(shipped))
            if (entry.path().filename() != "templates") create_symlink(entry.path(), content / entry.path().filename());
        copy(shipped / "templates", content / "templates", std::filesystem::copy_options::recursive);
    }
    ~WrongTemplates() override { remove_all(folder); }

    /// Plays a game with these mistakes in a child process, since it may crash. Returns whether it ended well.
    bool EndsWellWith(std::span<const Typo> typos) const {
        for (const Typo& typo : typos) typo.Apply();
        const pid_t child = fork();
        if (child == 0)
            [this]() noexcept {
                current_path(folder);
                PlayedGame().TestBody();
                _exit(0);
            }();
        int status = 0;
        waitpid(child, &status, 0);
        for (const Typo& typo : typos) typo.Restore();
        return status == 0;
    }
};

/// Each game has one mistake in each template, in names of other templates first, since without those most parts are
/// missing. Environment variables: GAMES=715 tries every word of every template, and FROM=400 leaves out the first 400
/// games.
TEST_F(WrongTemplates, DoNotEndTheGame) {
    std::mt19937 order(static_cast<unsigned>(Setting("SEED", 1)));
    std::vector<Template> templates;
    for (const char* screen :
         {"BankScreen", "LocationsScreen", "MetaHudScreen", "MetaScreen", "RatingScreen", "SettingsScreen"}) {
        Template& screenTemplate =
            templates.emplace_back(Template{content / "templates/Frames" / (std::string(screen) + ".json")});
        std::ranges::shuffle(screenTemplate.ends, order);
        std::ranges::stable_partition(screenTemplate.ends, [&](std::size_t end) {
            return screenTemplate.validText.substr(0, screenTemplate.validText.rfind('"', end - 1))
                .ends_with("\"template\": ");
        });
    }
    std::string harmful;
    for (int game = Setting("FROM", 0); game < Setting("GAMES", 3); ++game) {
        std::vector<Typo> typos;
        for (const Template& screenTemplate : templates)
            typos.push_back({&screenTemplate, std::size_t(game) % screenTemplate.ends.size()});
        if (EndsWellWith(typos)) continue;
        for (const Typo& typo : typos)
            if (!EndsWellWith({&typo, 1})) harmful += typo.ToText();
    }
    EXPECT_EQ(harmful, "");
}

} // namespace
