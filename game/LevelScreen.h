/*
 * Holds the state of the level screen in three lifetimes: sources, host, windows and rules last as
 * long as the screen, game and reports are renewed with each level, and the plain pointers lead to
 * components in the scene. Members are destroyed in reverse order of declaration, so reports goes
 * before game and feedback before sounds. The view's context gets this object as its game
 * controller, which passes Tick and Action on to the current game.
 */
#pragma once

#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/session/LevelReports.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "puzzle/levels/LevelRepository.h"

#include <optional>

namespace Puzzle {
class Game;
class GameRules;
} // namespace Puzzle
namespace Puzzle::Match3 {
class GameplaySessionUserInput;
class GameView;
class ILevelObjectivesBoardComponent;
class MainCamera;
class ViewFactory;
} // namespace Puzzle::Match3

/// Lets a person play the levels of the game, one after the other, without the rest of it.
class LevelScreen final : public Engine::Component, public Puzzle::Match3::IGameController {
public:
    /// The player goes on where he has stopped.
    static void Open();

    void Tick(Puzzle::DeltaTime dTime) override;
    void Action(std::shared_ptr<const Puzzle::ICommand> command) override;

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    // Anything but None blocks further commands from gestures.
    enum class End { None, Won, Lost };

    template <class Command, class... Args>
    bool Play(Args... args);
    template <class Window>
    Window& GetWindow(std::string_view name);

    void Start();
    void ShowGoals();
    void Finish(bool isWon);
    void ShowEnd();
    void ShowSettings();
    void Leave();
    const Puzzle::Match3::ILevelObjectivesBoardComponent& Objectives() const;

    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::Match3::ObjectIconFactory icons;
    std::optional<Puzzle::LevelRepository> levels;
    std::optional<Puzzle::Match3::MetaGame> host;
    std::optional<Puzzle::Match3::Match3UIWindowFactory> ownWindows;
    // Built on ownWindows and declared after it, so it is destroyed first.
    std::optional<Puzzle::Match3::SorterUIWindowFactoryDecorator> windows;
    std::unique_ptr<Modules::Sound::SoundManager> sounds;
    std::unique_ptr<Puzzle::Match3::LevelFeedback> feedback;

    std::shared_ptr<const Puzzle::GameRules> rules;
    std::unique_ptr<Puzzle::Match3::ViewFactory> factory;
    std::unique_ptr<Puzzle::Game> game;
    // Refers to host and game; Start resets it before the game is replaced.
    std::optional<Puzzle::Match3::LevelReports> reports;
    // Null until Created fills them. The components belong to scene objects, so these pointers
    // delete nothing.
    Puzzle::Match3::ObjectPool* pool = nullptr;
    Puzzle::Match3::ViewContext* context = nullptr;
    Puzzle::Match3::GameView* view = nullptr;
    Puzzle::Match3::MainCamera* camera = nullptr;
    Puzzle::Match3::GameplaySessionUserInput* touch = nullptr;

    // Connections to the present level only; Start clears them.
    Base::Connections events;
    End end = End::None;
    float untilEndIsShown = 0; // below 0: it is
};
