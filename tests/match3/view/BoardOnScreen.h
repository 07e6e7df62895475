/*
 * Runs a level together with its views, so that tests can step through frames and look at the
 * result. Open() turns level text into a started game, Show() connects that game with the context
 * and the view, and Play() advances the application. The fixture itself is the controller and the
 * asset repository given to the context: ticks and commands go on to the shown game, while
 * requests for templates end in Find(), which counts them by id.
 */
#pragma once

#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/playing/Selection.h"
#include "match3/session/Assets.h"
#include "match3/session/RulesFactory.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/RegisterBoard.h"
#include "match3/view/board/ViewFactory.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/game/Game.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <map>

namespace Puzzle::Match3 {

/// View of a chip that only shows its picture.
struct PlainChip : CellObjectViewBinding {
    bool Updatable() const override { return true; }
    void OnUpdate(DeltaTime) override {
        const auto* move = Observer().GetComponent<IMoveCellObjectComponent>();
        const auto* color = Observer().GetComponent<IColorCellObjectComponent>();
        // Without a move or colour component, or with a colourless chip, the picture and the
        // position of the last update stay as they are.
        if (!move || !color || color->Color().IsColorless()) return;
        auto& picture = Object().GetOrAdd<Engine::SpriteRenderer>();
        picture.sprite = Engine::App().content.Load<Engine::Sprite>(
            "match3/Chip" + std::string(Base::NameOf(static_cast<ColorEnum>(color->Color().ColorId()))));
        picture.SetLayer(Engine::SortingLayer::m3Mid);
        // Chips are drawn only where no sprite mask covers them, which lets a mask hide them.
        picture.masks = Engine::SpriteMasks::ShowOutside;
        Object().SetLocalPosition({move->VisualPosition().X.ToFloat(), move->VisualPosition().Y.ToFloat()});
        Object().SetLocalScale(Base::Vector3::One * 0.88f);
    }
};

/// Fixture: a level on screen. `chip` is the template for chips, by default a plain picture; a test may replace it
/// before Open().
struct BoardOnScreen : testing::Test, IGameController, IObjectAssetRepository {
    // Members are initialised in this order, and pool, context, view, camera and settings all use
    // app, so it has to stay ahead of them.
    TestApplication app{"build/content"};
    std::unique_ptr<Puzzle::Game> game;
    Puzzle::Game* shown = nullptr;
    ObjectPool& pool = app.scenes.Add("pool").Add<ObjectPool>();
    // MakeContext() registers the board and the pieces with the content, so it has to run before
    // view and camera are loaded.
    ViewContext& context = MakeContext();
    GameView& view = Engine::Copy(*app.content.Load<GameView>("match3/Game"));
    MainCamera& camera = Engine::Copy(*app.content.Load<MainCamera>("match3/MainCamera"));
    std::shared_ptr<Engine::SceneObject> chip = Engine::Scenes::MakeTemplate("chip");
    ViewFactory factory{*this, pool};
    IFeedback* feedback = nullptr;
    // The fixture owns a copy, because Open() writes rareElements into it.
    std::shared_ptr<RulesSettings> settings =
        std::make_shared<RulesSettings>(*RulesFactory::LoadSettings(app.content)); // as in the game
    std::map<std::string, int> requests;
    std::vector<RareElement> rareElements; // for the rules of the next level

    ViewContext& MakeContext() {
        RegisterBoard(app.content);
        RegisterPieces(app.content);
        app.content.configs.Add<RulesFactory>();
        return Engine::Copy(*app.content.Load<ViewContext>("match3/ViewContext"));
    }
    BoardOnScreen() { chip->Add<PlainChip>(); }

    /// Opens a level from its text, which content/README.md describes in "Levels".
    void Open(std::string_view level) { Open(ReadLevelText("moves 20\ngoal 30 red\n" + std::string(level))); }
    // Assigning game destroys the previous one, so a test that opens several levels in a row calls
    // view.Destroy() in between.
    void Open(std::shared_ptr<const LevelData> level) {
        settings->RareElements = rareElements;
        game = std::make_unique<Puzzle::Game>(ConstructRules(settings), std::move(level));
        game->Start();
        game->Board().GetComponent<ISelectionBoardComponent>()->SetSelectionActivity(true, true); // allow moves
        Show(*game);
    }
    // Only the address of the game is kept, so it has to live as long as Tick() and Action() may
    // be called. The context is filled first, because the view is initialised from it.
    void Show(Puzzle::Game& newGame, bool isEditor = false) {
        shown = &newGame;
        context.Init(isEditor, *this, factory, pool, nullptr);
        if (feedback) context.AddCustomObject(*feedback);
        context.UiRootCanvas = camera.CanvasUI();
        view.Init(newGame, context);
        view.FinishInit();
    }
    void Play(double seconds) {
        // The last step may go past the end: Play(0.03) runs two frames and so advances 0.04
        // seconds.
        for (double time = 0; time < seconds; time += 0.02) app.RunFrame(0.02);
    }

    void Tick(DeltaTime dTime) override { shown->Tick(dTime); }
    void Action(std::shared_ptr<const ICommand> command) override { shown->Action(std::move(command)); }
    std::optional<std::string> GetBinaryAsset(const AssetId&) override { return std::nullopt; }
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId&, const AssetId& id) override {
        // Counted before the lookup, so that requests answered with nullptr count too.
        ++requests[id.Id];
        if (id.Id == "CellObjectChip" || id.Id == "CellObjectThing") return chip;
        // These board components get no template here. Other ids are loaded by name, for example
        // BoardComponentLayout from match3/BoardComponentLayout.
        for (const char* component : {"LevelObjectives", "LevelFinishSequence", "InGameBoosters", "PreGameAnimation",
                                      "PvpEvent", "PersonalReward", "CellObjectIssuance", "WinStreak"})
            if (id.Id == std::string("BoardComponent") + component) return nullptr;
        return app.content.Load(kind, "match3/" + id.Id);
    }
};

} // namespace Puzzle::Match3
