#pragma once

#include "app/storage/StorageManager.h"
#include "engine/drawing/Texture.h"
#include "engine/time/Clock.h"
#include "engine/window/Window.h"
#include "features/Features.h"
#include "online/configs/FeatureConfig.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/TestApplication.h"
#include "ui/frames/UiManager.h"

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <optional>
#include <source_location>

/// The game as it is shipped, with all its features or only some, played without a screen.
struct GameWithFeatures : testing::Test {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::optional<Modules::Sound::SoundManager> sounds;
    std::vector<std::string> configs;
    Dodi::FeatureSet own;    // of the test, besides; from the next time on that the game is opened
    bool isNewcomer = false; // else he skips his first craft
    std::optional<Dodi::MainManager> game;

    /// All features, or only those with these configs. So many may greet the player whenever he comes home; those who
    /// play on as he does leave that to the game.
    explicit GameWithFeatures(std::vector<std::string> configs = {}, std::optional<int> greetings = 2);

    void Close();
    /// Anew, as the player has left it.
    void Open();
    /// With which the game begins, before he is home for the first time.
    void SkipFirstCraft();
    /// The process ends at once, and the game begins anew with what lies in the file.
    void Kill();
    void Kill(const std::string& file);
    /// The file of the player's progress as it is on the disk.
    std::string File();
    void Play(double seconds);
    /// The player is somewhere else for a while, and comes home.
    void ComeHome();
    /// A level from its beginning to its end, as all that listens hears of it. He is not home yet.
    void PlayLevel(
        bool isWon = true, const std::function<void()>& meanwhile = [] {}, int difficulty = 0);
    void PassDays(double days);
    /// Lets the player go through all that is shown when he comes home: he accepts everything and opens each chest.
    /// Answers which windows he has seen.
    std::vector<std::string> AcceptAll();
    /// Looks into the season pass and onto the merge board, if a hand shows the way there.
    void FollowHands();
    /// The game believes that it has been right before.
    void SetClock(Base::DateTime utc);
    /// Who was led to the merge board comes back home.
    void LeaveBoard();
    /// Whatever is shown and waits.
    void CloseWindows();
    /// As at the end of a won level.
    void ShowVictory();
    /// As after the last move of a level.
    void ShowOutOfMoves(std::function<void()> goOn);
    /// What the player owns of a record of the save. The test may change it.
    template <class Record>
    Record& Save() {
        game->storage.MarkForSaving<Record>();
        return game->storage.GetOrCreateItem<Record>();
    }
    /// A config of the game, as long as this test lasts.
    template <class Config>
    static Config& Changeable() {
        return const_cast<Config&>(*Config::Instance());
    }
    /// As an answer of the server changes it, by the names that fields have there.
    template <class Config>
    static void Configure(const std::string& changes) {
        auto& config = Changeable<Config>();
        Engine::Json whole = config.SerializeToJToken();
        whole.Merge(*Engine::Json::Parse(changes));
        EXPECT_TRUE(config.TryDeserialize(whole, ZephOnline::FeatureConfigSource::Network)) << changes;
    }
    /// Counts in `payments` how often the player gets something, by its reason, until the game is opened anew.
    /// Different things that come one after the other are one payment.
    Base::Connection CountPayments(std::map<std::string, int>& payments);
    /// Presses the buttons of this name that the player sees. Without one the test fails,
    void Touch(const std::string& button, std::source_location from = std::source_location::current());
    /// or it learns that there is none. Of several names the first comes first.
    bool TryTouch(std::initializer_list<std::string_view> buttons);
    bool TryTouch(std::string_view button) { return TryTouch({button}); }

    /// The window of this name that the player sees, or null.
    template <class T>
    T* Window(const std::string& name) const {
        return dynamic_cast<T*>(game->ui.FindActiveFrame(name));
    }

    /// For pictures. SIZE is that of the device: "750x1334".
    static Engine::WindowSettings HiddenWindow();
    /// What a test for pictures can do besides what all can: "wait SECONDS", "level NUMBER", "window NAME", "tab NAME",
    /// "home", "coins COUNT", "days COUNT", "streak COUNT", "furnish QUESTS", "touch OBJECT", "press BUTTON" (that a
    /// finger reaches), "close", "victory", "notch", "picture", "strip SECONDS COUNT": so many pictures on one sheet,
    /// each so long after the one before, and a list of what is heard. A "hand" follows its words meanwhile. "won"
    /// plays a level, "return" comes home after one without waiting for what follows, "prepare" opens the window before
    /// the next one. What is bought after "owe" is paid with "pay". Does nothing unless ACTS and PICTURES (a folder)
    /// are set.
    void TakePictures(const std::map<std::string, std::function<void()>>& ownActs = {});

    // --- for those acts

    /// What the player sees.
    std::shared_ptr<Engine::Texture> Look();
    /// In the folder, under the next number.
    void Keep(const Engine::Texture& picture);

private:
    std::unique_ptr<Engine::Window> screen;
    int pictures = 0;
};
