/*
 * Puts buttons, two tool windows and a block of statistics over a running level, and turns most
 * game cheats into commands for its session. Init() copies the level first, because the windows
 * and handlers built after it read that copy. The menu keeps its rows, while the second window is
 * cleared and refilled by Open() for each kind of cheat. A cheat for cells is kept in `selected`
 * and gets taps before held keys and the game do. Update() refreshes the texts and an outdated
 * information page; Disabled() drops the subscriptions and destroys the windows, buttons and
 * statistics.
 */
#include "match3/tools/CheatsPanel.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/events/LevelInfo.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Match3Events.h"
#include "match3/session/TutorialCheats.h"
#include "match3/tools/RenderStats.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

using Engine::App;
using Engine::Key;
using Moves = UpdateLoseObjectiveCommand;

namespace {

// Must stay in ascending order, because ChangeSpeed() does a binary search in it.
constexpr float Speeds[] = {0.05f, 0.1f, 0.25f, 0.5f, 1, 1.05f, 1.1f, 1.25f, 1.5f, 2};

/// Pieces that cheats can place, and the key to hold for each. If several keys are held, the first entry counts.
struct Piece {
    std::string_view feature;
    int control; // number of its button in the level editor
    Key key;
    // A plain function pointer, so that the table below can be constexpr. Each call makes a new
    // object.
    std::shared_ptr<ICellObjectData> (*make)(); // for the icon
};
/// `Control` is only needed for rockets, which have several buttons: it is the direction, too.
template <class Data, int... Control>
constexpr Piece PieceFor(char key) {
    // The sum turns the optional argument into a number: 0 without `Control`, else its value. The
    // lambda has no captures, so it converts to the function pointer.
    return {Data::Name, (0 + ... + Control), Key(key),
            []() -> std::shared_ptr<ICellObjectData> { return std::make_shared<Data>(Control...); }};
}
// The order matters twice: the first held key wins, and PiecesBeforeTarget counts entries from the
// start. B, H and L therefore win over T, while V, Z and M give way to it. Adding or moving an
// entry among the first ones means adapting that number.
constexpr Piece Pieces[] = {
    PieceFor<ColorlessBombCellObjectData>('b'),   PieceFor<ColorlessRocketCellObjectData, 0>('h'),
    PieceFor<ColorLightningCellObjectData>('l'),  PieceFor<ColorlessRocketCellObjectData, 1>('v'),
    PieceFor<ColorlessSeekerCellObjectData>('z'), PieceFor<ColorLightningCellObjectData>('m')};
constexpr int PiecesBeforeTarget = 3; // the key T, which places a target of seekers, has priority over later entries

bool Has(const HeldKeys& keys, Key key) { return std::ranges::find(keys, key) != keys.end(); }
bool HasControl(const HeldKeys& keys) { return Has(keys, Key::LeftControl) || Has(keys, Key::RightControl); }

/// Adds the statistics to the upper left corner.
Engine::Text& AddStatistics() {
    constexpr Base::Vector2 Size(300, 300);
    constexpr float Margin = 10;
    auto& text = Engine::AddChild<Engine::Text>(AddToolCanvas("Statistics").Object(), "Text", Size);
    // The offsets are those of the centre: 10 + 300 / 2 = 160 to the right of the corner and 160
    // below it, which leaves a margin of 10 at both edges.
    text.Rectangle().Place({0, 1}, {Margin + Size.x / 2, -Margin - Size.y / 2}, Size);
    text.SetStyle({.size = 24,
                   .align = Engine::TextAlign::Left,
                   .place = Engine::TextPlace::Top,
                   .wrap = false,
                   .lineSpacing = 0.85f});
    text.SetColor(Base::Color::Black);
    text.OwnMaterial().SetColor("_OutlineColor", Base::Color::White); // readable on dark backgrounds
    text.OwnMaterial().SetFloat("_OutlineWidth", 0.2f);
    // Without this, the text would catch touches meant for the board behind it.
    text.takesTouches = false;
    return text;
}

} // namespace

template <class T>
void CheatsPanel::Send(T command) const {
    // The type of the command is deduced by the caller's argument, so the session gets an object
    // of the exact class, not of a base.
    level->session.Action(std::make_shared<T>(std::move(command)));
}

void CheatsPanel::Init(const PlayedLevel& newLevel, const std::vector<ToolWindow::Button>& extraButtons) {
    // Handlers created below run long after Init() has returned, so they need a copy that belongs
    // to the panel.
    level.emplace(newLevel);
    // Null if the session has arguments of another type; IsTrial() is false then. This has to
    // precede FillMenu(), which already asks IsTrial().
    args = dynamic_cast<Match3CheatGameSessionArgs*>(&level->session.SessionData()->SessionArgs());
    menu.emplace("Cheats", Base::Vector2(0, 250), Base::Vector2(1000, 1050));
    page.emplace("Cheats of one kind", Base::Vector2(0, 250), Base::Vector2(1000, 1050));
    FillMenu(extraButtons);
    // If a window is open, a press closes both. If none is open but a cheat is selected, it only
    // ends that cheat, and the next press opens the menu. `selected` must be read before Select()
    // resets it, and Select() with null leaves the windows as they have just been set.
    openButton = &AddToolButton("Cheats", {-470, 960}, [this] {
        const bool isOpen = menu->IsShown() || page->IsShown();
        page->Show(false);
        menu->Show(!isOpen && !selected);
        Select("", nullptr);
    });
    slower = &AddToolButton(
        "−", {-509, 874}, [] { ChangeSpeed(-1); }, 72);
    faster = &AddToolButton(
        "+", {-431, 874}, [] { ChangeSpeed(1); }, 72);
    // In other levels `editorButton` stays null, which Disabled() allows for.
    if (IsTrial())
        editorButton = &AddToolButton("Editor", {-310, 960}, [this] { level->sessions.StopCurrentSession(); });
    // In a trial, the flag carries over from the panel of the level before, so the menu reopens if
    // that panel was in use.
    menu->Show(args && args->cheatPanelActive);
    state = openButton->FindDescendant("Text")->Get<Engine::Text>();
    statistics = &AddStatistics();

    const auto& stability = *level->game.Board().GetComponent<IStabilityBoardComponent>();
    // Only a change to "not stable" stores a frame number. When the board comes to rest, the
    // number stays, so it can still be read afterwards.
    events += stability.BoardStabilityChanged.Subscribe([this](bool isStable) {
        if (!isStable) lastUnstableFrame = App().clock.FrameNumber();
    });
    RegisterInput();
    FollowInfo();
    CoverGoals();
}

// The subscriptions go before the windows, because their handlers use this panel. The buttons and
// statistics have their own places in the scene and must be destroyed explicitly.
void CheatsPanel::Disabled() {
    App().The<RenderStats>().Stop();
    events.Clear();
    menu.reset();
    page.reset();
    for (auto& button : {openButton, slower, faster, editorButton})
        if (button) button->Destroy();
    // The parent is the canvas that AddStatistics() has made for this text alone, so both
    // disappear.
    if (statistics) statistics->Object().Parent()->Destroy();
}

/// The button shows which cheat is selected. Its colour shows whether the board is at rest.
void CheatsPanel::Update() {
    // `state` is set in Init(), so until then there is no level to show.
    if (!state) return;
    // Launch() passes the flag on only when this panel starts a level. Storing it in each frame
    // keeps it current for a trial that ends in another way, such as with the "Editor" button.
    if (IsTrial()) args->cheatPanelActive = menu->IsShown() || page->IsShown();
    // The flag is cleared even if the page is hidden: opening the page later reads fresh values
    // anyway. Several changes between two frames cause one rebuild. Without the check for a shown
    // page, Open() would bring up a page that the developer has closed.
    if (std::exchange(isInfoOutdated, false) && isInfoOpen && page->IsShown()) Open(&CheatsPanel::FillInfo);
    const bool isStable = level->game.Board().GetComponent<IStabilityBoardComponent>()->IsStable();
    state->SetText(selected ? selectedName : "Cheats");
    state->SetColor(isStable ? Base::Color(0.5f, 1, 0.5f, 1) : Base::Color(1, 0.5f, 0.4f, 1));
    ShowStatistics();
}

bool CheatsPanel::IsTrial() const { return args && args->trialEnded; }

// Builds the whole text anew on each call. The balance is left out on boards without that
// component, and the pool lines are left out in a trial.
void CheatsPanel::ShowStatistics() const {
    std::string lines = Base::Format("Random seed: {0}\n", level->game.RandomSeed());
    auto& stats = App().The<RenderStats>();
    stats.Start(); // each time: the panel of the previous level may call Stop() after this one has begun
    lines += Base::Format("DrawCalls: {0} ({1} batches)\nSetPass: {2}\n", stats.DrawCalls(), stats.Batches(),
                          stats.SetPass());
    lines += Base::Format("Last frame with movement: {0}\n", lastUnstableFrame);
    if (const auto* balance = level->game.Board().GetComponent<IAutoBalanceBoardComponent>())
        lines += Base::Format("Balance: {0}\n", balance->CurrentBalance());
    const ObjectPool& pool = level->service.objectPool;
    if (!IsTrial())
        lines += Base::Format("Pool: {0}\nNone Pool: {1}\nPool Diff: {2}\nEmpty View: {3}", pool.StatInstPool,
                              pool.StatInstNonePool, static_cast<int>(pool.StatDiff()), pool.StatEmptyInstance);
    statistics->SetText(lines);
}

// Used by the menu and by the cover over the goals, so both ways of winning send the same two
// commands in the same order.
void CheatsPanel::Win() const {
    Send(UIClickCommand("GoalsPanel"));
    Send(ChangeGameStateCommand(true));
}

/// Lets a tap on the goals win the level.
void CheatsPanel::CoverGoals() {
    const auto& panel = level->service.viewContext.GoalsPanel;
    // Without a goals panel there is nothing to cover; "Win" in the menu still works.
    if (!panel) return;
    Engine::SceneObject& cover = panel->Object().AddChild("Win");
    // The cover fills the panel and has its own touch area, so a tap anywhere on the goals reaches
    // its button.
    cover.GetOrAdd<Engine::RectTransform>().Stretch();
    cover.Add<Engine::TouchArea>();
    events += cover.Add<Engine::Button>().Clicked.Subscribe([this] { Win(); });
}

// The handlers only set a flag and leave the rebuilding to Update(), so the page is never refilled
// in the middle of a change to the board. Components that a board lacks are skipped.
void CheatsPanel::FollowInfo() {
    const auto follow = [this](auto& changed) { events += changed.Subscribe([this] { isInfoOutdated = true; }); };
    const Board& board = level->game.Board();
    if (const auto* emission = board.GetComponent<IGlobalEmitConfigureBoardComponent>())
        follow(emission->DefaultPresetChanged);
    if (const auto* balance = board.GetComponent<IAutoBalanceBoardComponent>()) follow(balance->BalanceChanged);
    if (const auto* info = board.GetComponent<ILevelInfoCheatBoardComponent>()) {
        follow(info->BoardCacheChanged);
        follow(info->SpawnerCacheChanged);
    }
}

void CheatsPanel::FillMenu(const std::vector<ToolWindow::Button>& extraButtons) {
    const std::string& uid = level->levelUid;
    // In a trial, the last dot and what follows it are cut off: "a.b.c" becomes "a.b". A uid
    // without a dot is shown whole, since substr() then gets npos as its length.
    menu->AddLine(IsTrial() ? uid.substr(0, uid.rfind('.')) : "[ " + NameOfLevel(uid) + " ]");
    menu->AddRow({{"Restart", [this] { Launch(level->session.SessionData()); }},
                  {"Previous", [this] { PlayNeighbour(-1); }},
                  {"Next", [this] { PlayNeighbour(1); }},
                  {"Find…", [this] { Open(&CheatsPanel::FillLevels); }}});
    menu->AddRow({{"Win", [this] { Win(); }},
                  {"Lose", [this] { Send(ChangeGameStateCommand(false)); }},
                  {"Reshuffle", [this] { Send(ReshuffleCommand()); }},
                  {"Error", [this] { level->session.Action(nullptr); }}}); // to test how errors are reported
    using enum Moves::UpdateTypes;
    // Makes the handler for one button. The moves are sent first, so that a level whose finish
    // sequence has concluded goes on with the new count. The step is read at the press, not when
    // the menu is built. The board must have the component for the finish sequence.
    const auto moves = [this](Moves::UpdateTypes type, int count) {
        return [this, type, count] {
            Send(Moves(type, count, Moves::Reason::Reward));
            const auto* finish = level->game.Board().GetComponent<ILevelFinishSequenceBoardComponent>();
            if (finish->Step() == FinishSequenceStep::Concluded) Send(LevelFinishSequenceContinueLevelCommand());
        };
    };
    menu->AddRow(
        {{"1 move", moves(Set, 1)}, {"99 moves", moves(Set, 99)}, {"+1", moves(Add, 1)}, {"−1", moves(Remove, 1)}});
    menu->AddRow({{"Cells…", [this] { Open(&CheatsPanel::FillCellCheats); }},
                  {"Boosters…", [this] { Open(&CheatsPanel::FillBoosters); }},
                  {"Speed…", [this] { Open(&CheatsPanel::FillSpeeds); }},
                  {"Info…", [this] {
                       Send(StartLevelInfoCommand()); // starts counting
                       Open(&CheatsPanel::FillInfo);
                   }}});
    // The mark is fixed when a row is added, so the handler has to rebuild the whole menu to show
    // the new state. It holds its own copy of `extraButtons`, because the parameter is a reference
    // that may be gone by the time of the press.
    auto& guide = App().The<TutorialCheats>();
    menu->AddRow({{.text = "Guide",
                   .onPressed =
                       [this, &guide, extraButtons] {
                           guide.IsEnabled = !guide.IsEnabled;
                           if (!guide.IsEnabled) Send(DisableTutorialCommand());
                           menu->Clear();
                           FillMenu(extraButtons);
                       },
                   .isMarked = guide.IsEnabled},
                  {"Background", [this] { ShowBackground(); }}});
    if (!extraButtons.empty()) menu->AddRow(extraButtons);
}

void CheatsPanel::Open(void (CheatsPanel::*fill)()) {
    // The fill methods only add rows, apart from those that list speeds and levels, so the page
    // must be empty before they run.
    page->Clear();
    // Set for each page, so that Update() replaces only the information page and not, for example,
    // a list of boosters.
    isInfoOpen = fill == &CheatsPanel::FillInfo;
    (this->*fill)();
    menu->Show(false);
    page->Show(true);
}

void CheatsPanel::ShowSaveReplayConfirmation(std::function<void()> saveAction) {
    page->Clear();
    // Otherwise, the next change in the level could make Update() replace the question with the
    // information page.
    isInfoOpen = false;
    page->AddLine("Save the replay?");
    page->AddRow({{"Yes",
                   [this, saveAction = std::move(saveAction)] {
                       // The page closes before the action runs, so something that the action
                       // shows there is not hidden again.
                       page->Show(false);
                       saveAction();
                   }},
                  {"No", [this] { page->Show(false); }}});
    menu->Show(false);
    page->Show(true);
}

// --- cells

void CheatsPanel::Select(const std::string& name, CellCheat cheat) {
    // The name is dropped together with the cheat, so the two stay in step. A new cheat closes
    // both windows to uncover the board. Null returns early and leaves them alone, which the
    // "Cheats" button relies on.
    selected = std::move(cheat);
    selectedName = selected ? name : "";
    if (!selected) return;
    page->Show(false);
    menu->Show(false);
}

/// Returns false, with a warning, if the cell is locked: a piece in a swap or a booster must stay.
bool CheatsPanel::IsOpen(CellPosition cell, const char* warning) const {
    // The cell must exist, as its pointer is not checked here. The tap handlers make sure of that
    // before they call a cheat.
    const bool isOpen = !level->game.Board().GetCell(cell)->IsLocked();
    if (!isOpen) Engine::Log::Warning(warning);
    return isOpen;
}

// The result tells whether the command was sent; UseKeys() needs it to decide if the tap is used
// up.
bool CheatsPanel::Clean(CellPosition cell) const {
    if (!IsOpen(cell, "Can't cleanup locked cell")) return false;
    Send(CleanCellCommand(cell));
    return true;
}

// The cell is emptied first, so the new piece takes the place of the old one. The lock is checked
// here and not through Clean(), to give a warning that fits. For a held V, `control` is 1 and
// selects the second rocket button of the same feature.
bool CheatsPanel::PutPiece(const std::string& feature, int control, CellPosition cell) const {
    if (!IsOpen(cell, "Can't replace locked cell")) return false;
    Send(CleanCellCommand(cell));
    Send(EditorCheatCellCommand({{FeatureType::CellObject, feature}, control}, CellCommandType::Inc, cell));
    return true;
}

void CheatsPanel::FillCellCheats() {
    page->AddLine("Choose, then touch cells");
    std::vector<ToolWindow::Button> pieces;
    // Each of these keys must have an entry in Pieces, since the result of the search is used
    // unchecked. M is left out because it places the same piece as L.
    for (const char key : {'h', 'v', 'z', 'b', 'l'}) {
        const Piece& piece = *std::ranges::find(Pieces, Key(key), &Piece::key);
        // The two rockets share a feature name, so the one with control 1 gets " |" to tell them
        // apart, both here and on the "Cheats" button.
        const std::string feature(piece.feature), name = feature + (piece.control ? " |" : "");
        const auto put = [this, feature, piece](CellPosition cell) { PutPiece(feature, piece.control, cell); };
        pieces.push_back(
            {name, [this, name, put] { Select(name, put); }, level->service.iconFactory.ConstructIcon(*piece.make())});
    }
    page->AddGrid(pieces, pieces.size(), 180);
    // The command can only be made when a cell is touched, so each button brings a function that
    // makes it. `auto` keeps the concrete command type, which Send() needs. "Clean" does without
    // this helper, as Clean() has its own check of the lock.
    const auto choose = [this](const char* name, auto makeCommand) {
        return ToolWindow::Button{name, [this, name, makeCommand] {
                                      Select(name, [this, makeCommand](CellPosition cell) { Send(makeCommand(cell)); });
                                  }};
    };
    page->AddRow({choose("Next colour", [](CellPosition cell) { return ChangeColorCommand(cell); }),
                  {"Clean", [this] { Select("Clean", [this](CellPosition cell) { Clean(cell); }); }},
                  choose("Hit", [](CellPosition cell) { return HitCellCommand(cell); })});
}

/// Touches go to the selected cheat first, then to held keys, then to the game.
void CheatsPanel::RegisterInput() {
    // A handler that returns true lets the tap go on to the next one; false uses it up. The one
    // registered with 10 comes before the one with 5.
    auto& broker = level->service.userInput.Broker;
    broker.Tap.Register(10, [this](CellPosition cell, const HeldKeys& keys) {
        if (!selected) return true;
        // Checked before the cell, so the right button ends a cheat wherever the tap lands, and
        // that tap does nothing else.
        if (Has(keys, Key::Mouse1)) return Select("", nullptr), false;
        const Cell* found = level->game.Board().GetCell(cell);
        // A tap that the cheat can't use is passed on, not swallowed.
        if (!found || found->IsLocked() || !Has(keys, Key::Mouse0)) return true;
        // The cheat stays selected, so it can be applied to one cell after another.
        selected(cell);
        return false;
    });
    broker.Tap.Register(5, [this](CellPosition cell, const HeldKeys& keys) { return UseKeys(cell, keys); });
    // At most one branch runs per call. L and F need Control here: L alone is the key to hold for
    // placing a lightning. Returning true lets other handlers see the keys, too.
    broker.KeyPressed.Register(10, [this](const HeldKeys& keys) {
        if (Has(keys, Key('l')) && HasControl(keys))
            Send(StabilityInfoCommand());
        else if (Has(keys, Key('r')))
            Launch(level->session.SessionData());
        else if (Has(keys, Key::Left))
            PlayNeighbour(-1);
        else if (Has(keys, Key::Right))
            PlayNeighbour(1);
        else if (Has(keys, Key('f')) && HasControl(keys))
            ShowBackground();
        return true;
    });
}

// Returns true if the game should still get the tap, which is also the case if a locked cell has
// prevented the cheat.
bool CheatsPanel::UseKeys(CellPosition cell, const HeldKeys& keys) const {
    if (!level->game.Board().GetCell(cell)) return true;
    if (Has(keys, Key::Mouse1)) return !Clean(cell);
    if (!Has(keys, Key::Mouse0)) return true;
    const auto* piece = std::ranges::find_if(Pieces, [&](const Piece& candidate) { return Has(keys, candidate.key); });
    // With T alone, `piece` is the end of the table, at index 6, so the target is placed. With T
    // and V the index is 3, which also gives the target; with T and H it is 1, and the rocket is
    // placed.
    if (Has(keys, Key('t')) && piece - Pieces >= PiecesBeforeTarget) {
        if (level->game.Board().GetCell(cell)->IsLocked()) return true;
        // Unlike PutPiece(), this sends no command to clean the cell first.
        Send(CreateObjectInCellCommand(std::make_shared<SeekerTargetCellObjectData>(), cell));
        return false;
    }
    // Has to follow the check for T, for which the end of the table is a valid result.
    if (piece == std::end(Pieces)) return true;
    return !PutPiece(std::string(piece->feature), piece->control, cell);
}

// --- boosters, speed and information

void CheatsPanel::FillBoosters() {
    for (const InGameBoosterType type : AllInGameBoosters) {
        // Takes the kind of change and returns a handler for it. The same change goes to two
        // places: as a command to the running level, and as an event to the host. Both must have
        // the same type and amount.
        const auto change = [this, type](ValueChangeType changeType) {
            return [this, type, changeType] {
                Send(UpdateInGameBoosterCountCommand(changeType, type, 1));
                level->service.host.metaGame.Notify(BoosterCheatEvent(changeType, type, 1));
            };
        };
        page->AddLine(std::string(Base::NameOf(type)));
        page->AddRow({{"+1", change(ValueChangeType::Add)}, {"−1", change(ValueChangeType::Remove)}}, 70);
    }
}

void CheatsPanel::ChangeSpeed(int steps) {
    auto& clock = App().clock;
    // Finds the first speed that is not below the current one, so a scale outside the table works
    // as well. From 1 (index 4), one step up gives 1.05. From 3, the index is 10, and either step
    // ends at 2.
    const auto index = std::ranges::lower_bound(Speeds, clock.Scale()) - std::begin(Speeds);
    const auto lastIndex = std::ssize(Speeds) - 1;
    // The sum is signed, so one step down from index 0 gives -1 and is clamped to 0 instead of
    // wrapping round.
    clock.SetScale(Speeds[std::clamp<std::ptrdiff_t>(index + steps, 0, lastIndex)]);
}

void CheatsPanel::FillSpeeds() {
    // Marks the current speed if it is in the table, which also discards a choice left behind with
    // "Close". Otherwise the earlier choice stays. ListSpeeds() is separate because a press on a
    // speed redraws the list, and reading the clock again there would undo the choice.
    if (std::ranges::count(Speeds, App().clock.Scale())) selectedSpeed = App().clock.Scale();
    ListSpeeds();
}

void CheatsPanel::ListSpeeds() {
    page->Clear();
    // Adding 0.5 rounds the number, as the cast cuts off decimals: 1.05f * 100 is slightly below
    // 105 and would be shown as 104%.
    for (const float speed : Speeds)
        page->AddRow({{.text = Base::Format("{0}%", int(speed * 100 + 0.5f)),
                       .onPressed =
                           [this, speed] {
                               selectedSpeed = speed;
                               ListSpeeds();
                           },
                       .isMarked = speed == selectedSpeed}},
                     80);
    const auto close = [this] { page->Show(false); };
    page->AddRow({{"OK",
                   [this, close] {
                       App().clock.SetScale(selectedSpeed);
                       close();
                   }},
                  {"Close", close}});
}

// Reads everything afresh, as Update() calls it again through Open() after changes. Parts for
// which the board has no component are left out.
void CheatsPanel::FillInfo() {
    const IBrixMetaGame& host = level->service.host.metaGame;
    const auto& board = level->game.Board();
    page->AddLine(Base::Format("Difficulty: {0}", level->session.Difficulty()));
    page->AddLine(Base::Format("Tries: {0}", host.LevelAttempts()));
    if (const auto* info = board.GetComponent<ILevelInfoCheatBoardComponent>()) {
        const auto reward = info->GetCurrentLevelCompletionReward();
        page->AddLine(Base::Format("Money reward: {0}", reward.Money));
        page->AddLine(Base::Format("Energy reward: {0}", reward.Energy));
        std::vector<ToolWindow::Button> spawned;
        // Empty text and an empty handler make a button that serves as a mere picture.
        for (auto& piece : info->SpawnerObjects())
            spawned.push_back({"", {}, level->service.iconFactory.ConstructIcon(*piece)});
        if (!spawned.empty()) page->AddGrid(spawned, 8, 70);
        for (auto& [data, count] : info->CacheObjectInfo())
            if (count > 0)
                page->AddRow({{"", {}, level->service.iconFactory.ConstructIcon(*data)},
                              {Base::Format("{0}", data->TypeId()), {}},
                              {Base::Format("Count: {0}", count), {}}},
                             70);
    }
    const auto* emission = board.GetComponent<IGlobalEmitConfigureBoardComponent>();
    // Ends the method, so lines that don't depend on `emission` must be added above.
    if (!emission) return;
    page->AddLine("Weights of new pieces:");
    for (auto& chance : emission->DefaultPreset().Chances)
        page->AddRow({{"", {}, level->service.iconFactory.ConstructIcon(*chance->ObjectPattern)},
                      {std::to_string(chance->Weight), {}}},
                     70);
}

void CheatsPanel::ShowBackground() const {
    level->service.host.metaGame.Notify(ChangeBackgroundCheat());
    level->service.ShowBackground();
}

// --- other levels

void CheatsPanel::Launch(std::shared_ptr<IMatch3SessionData> data) const {
    // The flags must be set before the launch, because the panel of the next level reads them in
    // its Init(). Outside a trial they stay as they are.
    if (auto* next = dynamic_cast<Match3CheatGameSessionArgs*>(&data->SessionArgs())) {
        if (IsTrial()) { // the next level is a trial, too
            next->trialEnded = args->trialEnded;
            next->cheatPanelActive = menu->IsShown() || page->IsShown();
        }
    }
    if (IsTrial())
        level->sessions.LaunchEditorCheatSession(std::move(data));
    else
        level->sessions.LaunchGameplayCheatSession(std::move(data));
}

// The host learns of the new current level before the session for it is launched, as in
// PlayNeighbour().
void CheatsPanel::PlayLevel(const std::string& uid) const {
    level->service.host.metaGame.SetCurrentLevel(uid);
    Launch(ConstructSessionData(uid, true));
}

void CheatsPanel::PlayNeighbour(int step) const {
    auto& session = level->session;
    // Only the sign of `step` counts, so larger numbers don't skip levels.
    const auto neighbour = step > 0 ? session.GetNextLevelSessionData() : session.GetPrevLevelSessionData();
    level->service.host.metaGame.SetCurrentLevel(neighbour->LevelUid());
    Launch(neighbour);
}

void CheatsPanel::FillLevels() {
    // The list starts with the chain of the running level. If the repository doesn't know that
    // level, the name of the chain is empty.
    const Level* current = level->service.host.levels.TryFindLevel(level->levelUid);
    ListLevels(current ? current->ChainName() : "", "");
}

void CheatsPanel::ListLevels(const std::string& chainName, const std::string& search) {
    // `fill` writes to this string and the chain buttons read it when pressed, so they must share
    // it; a copy in each button would keep the old search. After a search for "12", a press on
    // another chain calls ListLevels() with that chain and "12".
    const auto text = std::make_shared<std::string>(search); // kept when another chain is selected
    page->Clear();
    std::vector<ToolWindow::Button> chains;
    for (auto& chain : level->service.host.levels.Chains())
        chains.push_back({.text = chain->Name(),
                          .onPressed = [this, text, name = chain->Name()] { ListLevels(name, *text); },
                          .isMarked = chain->Name() == chainName});
    page->AddGrid(chains, 4, 80);
    LevelChain* chain = level->service.host.levels.TryGetChain(chainName);
    const auto fill = [this, chain, text](const std::string& newSearch) {
        *text = newSearch;
        // The search text is stored even if there is no such chain, so it applies once one is
        // chosen.
        if (!chain) return;
        for (const Level& listed : chain->Levels())
            if (listed.DbgName().find(newSearch) != std::string::npos)
                page->AddRow({{listed.DbgName(), [this, uid = listed.Uid()] { PlayLevel(uid); }}}, 70);
    };
    page->AddSearch("Find", fill, *text);
}

} // namespace Puzzle::Match3
