#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Window.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/binding/ViewFactory.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/RegisterBoard.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/game/Game.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct PlainChip : CellObjectViewBinding {
    void OnAfterInit() override { Show(); }
    void OnChangedCell() override { Show(); }
    void Show() {
        const Color color = static_cast<const IChipCellObject&>(Observer()).Color();
        auto& sprite = Object().GetOrAdd<Engine::SpriteRenderer>();
        sprite.sprite = Engine::App().content.Load<Engine::Sprite>(
            "match3/Chip" + std::string(Base::NameOf(static_cast<ColorEnum>(color.ColorId()))));
        sprite.SetLayer(Engine::SortingLayer::m3Mid);
        Object().SetLocalPosition(CellViewPosition());
        Object().SetLocalScale(Base::Vector3::One * 0.88f);
    }
};

/// A level of plain chips. Set BOARD_PICTURES to a folder to look at it.
struct BoardViewTest : testing::Test, IGameController, IViewFactory {
    Engine::Application app{{.contentFolder = "build/content"}};
    std::unique_ptr<Puzzle::Game> game;
    ObjectPool& pool = app.scenes.Add("pool").Add<ObjectPool>();
    ViewContext& context = app.scenes.Add("context").Add<ViewContext>();
    GameView& view = MakeView();
    Engine::Camera& camera = app.scenes.Add("camera").Add<Engine::Camera>();
    std::unique_ptr<Engine::SceneObject> chip = Engine::Scenes::MakeTemplate("chip");

    GameView& MakeView() {
        RegisterBoard(app.content);
        return Engine::Copy(*app.content.Load<GameView>("match3/Game"));
    }
    BoardViewTest() { chip->Add<PlainChip>(); }

    void Open(std::string_view level) {
        game = std::make_unique<Puzzle::Game>(ConstructRules(std::make_shared<RulesSettings>()), ReadLevelText(level));
        context.Init(false, *this, *this, pool, nullptr);
        game->Start();
        view.Init(*game, context);
        view.FinishInit();
    }

    void Tick(DeltaTime dTime) override { game->Tick(dTime); }
    void Action(std::shared_ptr<const ICommand> command) override { game->Action(std::move(command)); }
    ViewBinding* Construct(const EntityTypeId& typeId) override {
        return typeId.Id == "Chip" ? pool.GetObject(*chip).Get<ViewBinding>() : nullptr;
    }
    void Clean() override {}
};

} // namespace

TEST_F(BoardViewTest, Picture) {
    const char* folder = std::getenv("BOARD_PICTURES");
    if (!folder) GTEST_SKIP();
    Engine::Window window(app, {.hidden = true});
    Open(R"(r = chip red
o = chip orange
y = chip yellow
g = chip green
b = chip blue
v = chip violet
board
##rogyb##
#yvbrgoy#
gobyvrbgo
vrgo#byrv
bgyr#ogby
yrbv#gvro
ovgybrogy
#grobyvb#
##yvgro##)");
    auto& back = app.scenes.Add("back").Add<Engine::SpriteRenderer>();
    back.sprite = app.content.Load<Engine::Sprite>("levels/Garden");
    back.SetOrder(-100);
    back.Object().SetLocalPosition({4, 4});
    back.Object().SetLocalScale(Base::Vector3::One * (9.4f / 11.25f));
    camera.Object().SetLocalPosition({4, 4});
    camera.orthographicSize = 4.7f * 2436 / 1125;
    app.RunFrame(0.016);
    Engine::Files::Write(std::string(folder) + "/board.png", ToPng(*window.Device().Read()));
}
