#pragma once

#include "app/storage/StorageManager.h"
#include "engine/drawing/Texture.h"
#include "engine/time/Clock.h"
#include "engine/window/Window.h"
#include "features/Features.h"
#include "online/configs/FeatureConfig.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/TestApplication.h"
#include "ui/frames/UiManager.h"

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <optional>
#include <source_location>

namespace Engine {
class Hand;
}

/// Fixture that plays the shipped game without a screen, with all its features or only some.
struct GameWithFeatures : testing::Test {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::optional<Modules::Sound::SoundManager> sounds;
    std::vector<std::string> configs;
    Dodi::FeatureSet testFeatures; // additional features of the test; added at the next Open()
    bool isNewcomer = false;       // false: the first craft of a new player is skipped
    std::optional<Dodi::MainManager> game;
    /// Prevents ads between screens, which would cover the game until the player closes them. Reset it to see them.
    std::optional<Modules::General::AdLock> adLock;

    /// Starts the game with all features, or only with those of these configs. `maxGreetings` is how many features
    /// may show something when the player comes home; nullopt leaves that to the game's config.
    explicit GameWithFeatures(std::vector<std::string> configs = {}, std::optional<int> maxGreetings = std::nullopt);

    void Close();
    /// Starts the game again, with the progress that the player had when they left it. As after the constructor, the
    /// player is home, and sees the first news.
    void Open();
    /// Completes the quest of the craft with which a new player begins.
    void SkipFirstCraft();
    /// Ends the game without saving, as a killed process does, and starts it again from the save file, or from one with
    /// this text.
    void Kill();
    void Kill(const std::string& text);
    /// Returns the content of the save file.
    std::string ReadSaveFile();
    void Play(double seconds);
    /// Lets the player go into a level and back home, without playing.
    void ComeHome();
    /// Lets all features see a level from its start until the player leaves it after a victory or defeat, without
    /// playing it. The player is not home afterwards. `meanwhile` is called during the level. `difficulty` is 0 for a
    /// usual level, 1 for a hard one and 2 for a very hard one.
    void PlayLevel(
        bool isWon = true, const std::function<void()>& meanwhile = [] {}, int difficulty = 0);
    void PassDays(double days);
    /// Lets the player go through all that is shown when they come home: they accept everything and open each chest.
    /// Returns the names of the windows that were shown.
    std::vector<std::string> AcceptAll();
    /// Follows the tutorial that leads to the merge board, and presses the button of an event at which a hand points.
    void FollowHands();
    /// Sets the clock of the device, and lets the game check all times again.
    void SetClock(Base::DateTime utc);
    /// Leads the player home if they are at the merge board.
    void LeaveBoard();
    /// Closes all windows and popups, also those that wait in a queue.
    void CloseWindows();
    /// Shows the window that follows a won level.
    void ShowVictory();
    /// Shows the window that offers more moves. `onPurchase` is called when the player has bought them.
    void ShowOutOfMoves(std::function<void()> onPurchase);
    /// Returns a record of the save for changes, and marks it for saving.
    template <class Record>
    Record& Save() {
        game->storage.MarkForSaving<Record>();
        return game->storage.GetOrCreateItem<Record>();
    }
    /// Returns a config of the game for changes. They last until the end of the test.
    template <class Config>
    static Config& Changeable() {
        return const_cast<Config&>(*Config::Instance());
    }
    /// Changes a config as an answer of the server does. `changes` is a JSON object with the server's names of the
    /// fields.
    template <class Config>
    static void Configure(const std::string& changes) {
        auto& config = Changeable<Config>();
        Engine::Json json = config.SerializeToJToken();
        json.Merge(*Engine::Json::Parse(changes));
        EXPECT_TRUE(config.TryDeserialize(json, ZephOnline::FeatureConfigSource::Network)) << changes;
    }
    /// Counts payments to the player in `payments`, by their reason, until the game is opened again. Different rewards
    /// that follow each other count as one payment.
    Base::Connection CountPayments(std::map<std::string, int>& payments);
    /// Presses all buttons of this name that a finger can reach. Fails the test if there is none.
    void Touch(const std::string& button, std::source_location caller = std::source_location::current());
    /// Presses the buttons of these names that a finger can reach, in the order of the names. Returns false if there is
    /// none.
    bool TryTouch(std::initializer_list<std::string_view> buttons);
    bool TryTouch(std::string_view button) { return TryTouch({button}); }
    /// Plays a script of Engine::Hand, by real touches: Follow("press LevelButton press playButton wait 6 play"). The
    /// commands of AddScriptCommands() work, too, and those that `hand` has got. Fails the test if a command fails, or
    /// if the script takes longer than ten minutes of the game.
    void Follow(const std::string& script, std::source_location caller = std::source_location::current());
    void Follow(Engine::Hand& hand, const std::string& script,
                std::source_location caller = std::source_location::current());
    /// Whether the sound of this name can be heard now.
    bool IsHeard(const std::string& sound) const;

    /// Returns the open window of this name, or null.
    template <class T>
    T* Window(const std::string& name) const {
        return dynamic_cast<T*>(game->ui.FindActiveFrame(name));
    }

    /// Settings for a window that renders without being shown. The environment variable SIZE sets its size, such as
    /// "750x1334".
    static Engine::WindowSettings HiddenWindow();
    /// Takes pictures of the game for people to look at. The environment variable PICTURES is the folder for them, and
    /// ACTS what happens; without both the test is skipped. Acts are "wait SECONDS", "level NUMBER", "window NAME",
    /// "tab NAME", "language NAME", "home", "coins COUNT", "days COUNT", "streak COUNT", "furnish QUESTS", "touch
    /// OBJECT", "press BUTTON" (by a real touch), "accept", "close", "victory", "moves" (the window that offers some),
    /// "notch", "picture", and "strip SECONDS COUNT", which puts COUNT pictures at intervals of SECONDS on one sheet,
    /// with a list of the sounds. "hand "SCRIPT"" starts a script for Engine::Hand, which runs during the following
    /// acts. "won" plays a level, "return" comes home after a level without waiting, "prepare" opens the window before
    /// the next level. Purchases after "owe" are paid with "pay". Tests can add `extraActs`.
    void TakePictures(const std::map<std::string, std::function<void()>>& extraActs = {});

    // --- pictures in extra acts

    /// Renders a frame and returns its picture.
    std::shared_ptr<Engine::Texture> RenderPicture();
    /// Saves a picture in the folder PICTURES, under the next number.
    void SavePicture(const Engine::Texture& picture);

private:
    std::unique_ptr<Engine::Window> hiddenWindow;
    int savedPictures = 0;
};
