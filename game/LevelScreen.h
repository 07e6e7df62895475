#pragma once

#include "engine/scene/Component.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/session/Assets.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/levels/LevelRepository.h"

#include <optional>

namespace Puzzle {
class Game;
class GameRules;
} // namespace Puzzle
namespace Puzzle::Match3 {
class GameplaySessionUserInput;
class GameView;
class MainCamera;
class ViewFactory;
} // namespace Puzzle::Match3

/// Lets a person play the levels of the game, one after the other, without the rest of it.
class LevelScreen final : public Engine::Component,
                          public Puzzle::Match3::IGameController,
                          public Puzzle::Match3::IObjectAssetRepository {
public:
    /// The player goes on where he has stopped.
    static void Open();

    void Tick(Puzzle::DeltaTime dTime) override;
    void Action(std::shared_ptr<const Puzzle::ICommand> command) override;
    std::optional<std::string> GetBinaryAsset(const Puzzle::Match3::AssetId&) override { return std::nullopt; }
    std::shared_ptr<void> Find(Base::TypeKey kind, const Puzzle::Match3::AssetBundleId& bundle,
                               const Puzzle::Match3::AssetId& id) override;

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    enum class End { None, Won, Lost };

    void Start();
    void Finish(bool isWon);
    template <class Command, class... Args>
    bool Play(Args... args);
    void ShowEnd();

    std::optional<Puzzle::LevelRepository> levels;
    std::optional<Puzzle::Match3::MetaGame> host;
    std::unique_ptr<Modules::Sound::SoundManager> sounds;
    std::unique_ptr<Puzzle::Match3::LevelFeedback> feedback;
    std::shared_ptr<const Puzzle::GameRules> rules;
    std::unique_ptr<Puzzle::Match3::ViewFactory> factory;
    std::unique_ptr<Puzzle::Game> game;
    Puzzle::Match3::ObjectPool* pool = nullptr;
    Puzzle::Match3::ViewContext* context = nullptr;
    Puzzle::Match3::GameView* view = nullptr;
    Puzzle::Match3::MainCamera* camera = nullptr;
    Puzzle::Match3::GameplaySessionUserInput* touch = nullptr;

    Base::Connections outcome;
    End end = End::None;
    float untilEndIsShown = 0;
    Engine::Ref<Engine::SceneObject> window;
};
