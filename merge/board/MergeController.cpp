/*
 * Builds a merge game from saved data, runs it frame by frame and hands its state back to the
 * host. StartGame() creates the Game object, which owns the rules, connects their signals and
 * gives the board to the view. The game then waits until Appear() sets the mover going. Once the
 * mover has stopped, Update() allows touches, raises GameStarted and from then on ticks the rules
 * in a fixed order. The camera is fitted to the screen in each frame in which the board is active,
 * even before the game is playable.
 */
#include "merge/board/MergeController.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/PartOf.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "engine/window/Screen.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pool/ObjectPool.h"
#include "merge/board/BoardSounds.h"
#include "merge/board/DestroyAfterTime.h"
#include "merge/board/MergeCameraPipeline.h"
#include "merge/board/ParticleSystemSeed.h"

namespace MergeGame {

// Lists what is set up from outside. The stage, the window fit, the feedback and the game itself
// are run-time state and stay out.
void MergeController::Describe(Base::Fields& f) {
    FIELDS(f, mainConfig, view, mover, camera, handCamera, background, defaultBackgroundRoot,
           customSpriteBackgroundRoot, customSpriteImage, SafeAreaScreenRatioInfo, NoSafeAreaScreenRatioInfo,
           BordersOffsetInUnits);
}

// Members are built in the order of their declaration, not of this list: control, hints and pigs
// come right after the board, so the stack and the tutorials can already refer to them. Keep that
// order when adding a part that takes another one.
MergeController::Game::Game(const MainConfig& config, const MergeServices& services, const StartGameData& data)
    : purchaser(services.Purchaser), board(config, services.Host, data.State, services.Memory),
      stack(board, data.Stack), quests(board, stack, data.Quests ? &*data.Quests : nullptr),
      bank(board, stack, *config.Bank, services.Bank, services.Purchaser, data.Bank ? &*data.Bank : nullptr),
      energy(board, config.Bank->Energy, data.Energy),
      energyOffer(board, services.EnergyOffer.value_or(config.Bank->OutOfEnergyOffer), services.Purchaser,
                  data.EnergyOffer),
      specialOffer(board, services.Purchaser), tutorials({board, control, stack, quests, bank}, config.Tutorials.get(),
                                                         data.State.Tutorials ? &*data.State.Tutorials : nullptr) {
    for (auto& [type, stage] : board.UnknownItems()) stack.Push({type, stage}); // the stack keeps unknown items
    // Quests and bank need each other, but the bank is built later, so the links are set here as
    // callbacks. They capture `this`, so a Game must not be copied or moved; the controller keeps
    // it behind a unique_ptr.
    quests.IsExistsInShop = [this](ObjectType type, int stage) { return bank.IsExistsInShop(type, stage); };
    hints.IsQuestTarget =
        bank.IsQuestTarget = [this](ObjectType type, int stage) { return quests.IsQuestTarget(type, stage); };
    hints.IsDarkened = [this] { return tutorials.CurrentStep() && tutorials.CurrentStep()->Look.fadePower > 0; };
}

// Ends a running game first, so the old game is gone even if the new one can't start. `data` is
// taken by value because Upgrade() changes it.
bool MergeController::StartGame(const MergeServices& services, StartGameData data) {
    ForceDeinitialize();
    if (services.Config) mainConfig = services.Config;
    if (!mainConfig || !mainConfig->Quests || !mainConfig->Bank) {
        Engine::Log::Error("StartGameData is not valid");
        return false;
    }
    // Must come before the Game is built, as its constructor already reads the state.
    data.State.Upgrade();
    mainConfig->SkinType = services.Skin;
    // If the constructor throws, the assignment is not reached and `game` stays null, which the
    // check below turns into a failed start.
    Engine::Guarded("starting a merge game", [&] { game = std::make_unique<Game>(*mainConfig, services, data); });
    if (!game) return false;
    stage = Stage::Waiting;
    mover->Rewind();
    ShowBackground(services.Background);
    // Needs the size of the board, so the game must exist by now. It also gives the control its
    // screen size before the view is shown.
    SetUpCameraForLevel();
    view->Show(game->board, game->control, game->hints);
    view->Finger().isTouchable = false;
    // The connections belong to the game and are its last members, so they are dropped before the
    // rules that the callbacks use.
    game->connections += view->Finger().DoubleClicked.Subscribe([this](const CellLogic& cell) {
        if (cell.ChildObject && game->board.Restriction.IsObjectHasTapReaction(*cell.ChildObject))
            game->quests.TryCompleteQuestByClick(cell);
    });
    for (Base::Signal<>* signal : {&game->bank.Saving, &game->energy.Saving, &game->energyOffer.Saving,
                                   &game->tutorials.Saving, &game->stack.Changed, &game->board.ObjectsStateChanged})
        game->connections += signal->Subscribe([this] { Saving.Raise(); });
    // A running tutorial is not disturbed: rewards shown during one raise neither event.
    game->connections += game->quests.RewardsShown.Subscribe([this] {
        if (game->tutorials.HasActiveTutorial()) return;
        // These start the tutorials of the shop and of the album, where rewards can be used.
        game->board.RaiseDelayed(EventType::BankReadyToOpen);
        game->board.RaiseDelayed(EventType::AlbumReadyToOpen);
    });
    feedback = services.Feedback;
    if (feedback)
        game->sounds = PlaySounds(*this, *feedback);
    else
        Engine::Log::Error("'SoundManager' or 'ObjectsSounds' is null. Is Module initialised?");
    SetBoardActive(true);
    return true;
}

// Works once per started game, as the stage leaves Waiting here. Update() takes over when the
// mover stops.
void MergeController::Appear() {
    if (!game || stage != Stage::Waiting) return;
    stage = Stage::Entering;
    mover->Move();
    Appearing.Raise();
}

void MergeController::SetBoardActive(bool active) {
    if (!game) return;
    if (!active) {
        // Must run before the view is hidden, because Update() skips the tutorials from then on. A
        // step of 0 seconds lets no time pass for them.
        game->tutorials.Tick(0); // handles the tap that has led away from the board
        ReleaseReserved();
    }
    view->Object().SetActive(active);
    background->SetActive(active);
}

void MergeController::PlaySound(std::string_view moment) const {
    if (game && feedback) feedback->Play(moment);
}

void MergeController::ReleaseReserved() {
    for (CurrencyStats* currency : {&game->board.Coins, &game->board.Energy, &game->board.Cameras})
        currency->ReleaseReservedAmount(currency->ReservedAmount());
    game->stack.ReleaseAll();
}

// The view must let go of the board first, since it and its touch control point to objects that
// the game owns. The view itself may already be gone when this is called from Destroyed().
void MergeController::ForceDeinitialize() {
    if (!game) return;
    if (view) view->Clear();
    game.reset();
}

// Without a game, this is an empty default state, so check GameStarted() before replacing a saved
// one. The data of the tutorials is added separately because it is a part of State.
StartGameData MergeController::GetState() const {
    if (!game) return {};
    StartGameData data{game->board.CollectSaveData(), game->stack.CollectData(),  game->quests.CollectData(),
                       game->bank.CollectData(),      game->energy.CollectData(), game->energyOffer.CollectData()};
    data.State.Tutorials = game->tutorials.CollectData();
    return data;
}

void MergeController::Update() {
    if (!game || !view->Object().IsActive()) return;
    // Repeated in each frame, as the screen size, the safe area or the window fit may have
    // changed. It runs before the stage check so that the board is also framed correctly while it
    // waits or moves in.
    SetUpCameraForLevel();
    if (stage == Stage::Waiting || mover->IsMoving()) return;
    // Reached only after the mover has stopped, and once per game. GameStarted is raised before
    // the first tick of the rules.
    if (stage == Stage::Entering) {
        stage = Stage::Ready;
        view->Finger().isTouchable = true;
        game->board.Happened.Raise(EventType::GameStarted, nullptr);
    }
    const float seconds = Engine::App().clock.Delta();
    game->control.Tick(seconds);
    game->hints.Tick(seconds);
    game->pigs.Tick(seconds);
    game->board.Tick(seconds);
    game->quests.Tick();
    game->bank.UpdateBank();
    game->tutorials.Tick(seconds);
    std::vector<const CellLogic*> targetCells = game->quests.GetTargetCells();
    // The cell that the dragged item comes from is not highlighted as a quest target.
    if (const ObjectLogic* draggedItem = game->control.MovingObject()) std::erase(targetCells, draggedItem->Cell);
    view->UpdateHighlighting(targetCells);
}

// An empty name or a sprite that can't be loaded shows the default background. Exactly one of the
// two roots is active afterwards.
void MergeController::ShowBackground(const std::string& name) {
    const auto sprite = name.empty() ? nullptr : Engine::App().content.Load<Engine::Sprite>(name);
    defaultBackgroundRoot->SetActive(!sprite);
    customSpriteBackgroundRoot->SetActive(sprite != nullptr);
    if (!sprite) return;
    customSpriteImage->SetSprite(sprite);
    Engine::PartOf<Engine::AspectFitter>(customSpriteImage->Object())
        .Set(Engine::AspectFitter::Mode::CoverParent, sprite->pixelSize.x / sprite->pixelSize.y);
}

// Finds the scale at which the board and its border fit between the covered parts of the screen.
// Example: on 1000 x 2000 pixels without a notch, offsets of 0.269 and 0.085 cover 538 and 170
// pixels and leave 1000 x 1292. A board of 7 x 9 cells with a border of 1 needs 8 x 10 units, so
// the width decides: 0.008 units per pixel, and an orthographicSize of 8.
void MergeController::SetUpCameraForLevel() {
    const Engine::Screen& screen = Engine::App().screen;
    const Base::Vector2 size = screen.Size();
    const Base::Rect safe = screen.SafeArea();
    const bool hasNotch = Base::Round(safe.height) != Base::Round(size.y);
    // Until FitWindow() has been called, both sides follow the notch check.
    const auto [isFitUp, isFitDown] = windowFit.value_or(std::pair(hasNotch, hasNotch));
    const RatioInfo& upper = (isFitUp ? SafeAreaScreenRatioInfo : NoSafeAreaScreenRatioInfo).UpperOffsetInfo;
    const RatioInfo& lower = (isFitDown ? SafeAreaScreenRatioInfo : NoSafeAreaScreenRatioInfo).LowerOffsetInfo;
    const float above = upper.OffsetInRatio * size.y + (upper.ConsiderSafeArea ? size.y - safe.Max().y : 0);
    const float below =
        lower.ConsiderSafeArea ? lower.OffsetInRatio * safe.height + safe.y : lower.OffsetInRatio * size.y;
    // At least one pixel in each direction, so that the divisions below never get zero or a
    // negative size.
    const Base::Vector2 freeSize{std::max(safe.width, 1.0f), std::max(size.y - above - below, 1.0f)};
    const Base::Vector2 cells{static_cast<float>(game->board.Width()), static_cast<float>(game->board.Height())};
    const Base::Vector2 neededSize = cells + BordersOffsetInUnits;
    // The larger ratio wins; with the smaller one, the board would stick out in the other
    // direction.
    const float unitsPerPixel = std::max(neededSize.x / freeSize.x, neededSize.y / freeSize.y);
    for (const auto& part : {camera, handCamera}) part->orthographicSize = unitsPerPixel * size.y / 2;
    game->control.screenSize = size * unitsPerPixel;
    // Cells have their centres at whole numbers, starting at 0: seven columns have their middle at
    // 3, not at 3.5.
    const Base::Vector2 center = (cells - Base::Vector2(1, 1)) / 2;
    // Moves the camera up if more is covered at the top than at the bottom, so the board appears
    // lower. In the example above, the free part has its middle at 816 pixels, 184 below that of
    // the screen, which gives 1.472 units.
    const float shift = (size.y / 2 - (below + freeSize.y / 2)) * unitsPerPixel;
    const Base::Vector3 boardPosition = Object().Position();
    camera->Object().SetPosition(
        {boardPosition.x + center.x, boardPosition.y + center.y + shift, camera->Object().Position().z});
}

void RegisterMerge(Engine::Content& content) {
    RegisterRules(content);
    content.configs.Add<AnimationSetConfig>();
    content.components.Add<MergeController, BoardMover, ObjectView, BlockerView, ParticleSystemSeed,
                           MergeCameraPipeline, DestroyAfterTime>();
    // Registered under a name of its own, which differs from the name of the class.
    content.components.Add("MergeBoardView", Engine::ClassOf<BoardView>());
    content.components
        .Add<Puzzle::Match3::ObjectPool, Puzzle::Match3::TilemapController, Puzzle::Match3::TilemapDescription>();
}

} // namespace MergeGame
