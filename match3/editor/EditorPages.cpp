/*
 * Fills the editor's panels with buttons for the level being edited, and runs the actions behind
 * them. Draw() rebuilds the fixed panels from the current state; everything else appears on one
 * shared `page`, which OpenPage() clears and fills anew. Changes to the level go through commands
 * given to EditedLevel::Action(). Steps that leave the level or need an answer take the rest of
 * the work as a function, which runs once the way is free. Values typed on a page live in shared
 * pointers held by its buttons, so they last after the function that drew the page has returned.
 */
#include "match3/editor/EditorPages.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/editor/CurrentLevelSetter.h"
#include "match3/editor/DataForm.h"
#include "match3/editor/EditorRules.h"
#include "match3/editor/LevelPictures.h"
#include "match3/editor/ShapeTools.h"
#include "match3/editor/bot/Bot.h"
#include "match3/editor/bot/BotRun.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/TutorialCheats.h"
#include "match3/session/levels/LevelsFolder.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/game/Game.h"

#include <algorithm>
#include <array>
#include <filesystem>

namespace Puzzle::Match3 {

using Button = ToolWindow::Button;

// Holds the four rows of ShowLineMenu(), 4 * 86 = 344. A fifth row would need a greater height.
static constexpr Base::Vector2 LineMenuSize(330, 392);

// The part of a uid before the first slash: "test/5" gives "test". Without a slash the whole text
// is returned, and an empty uid gives an empty text.
static std::string ChainOf(const std::string& uid) { return uid.substr(0, uid.find('/')); }

// Keeps pointers to the parts of `screen`, so these must outlive the pages. `screen` itself is a
// copy, from which only makeButton is moved.
EditorPages::EditorPages(Screen screen)
    : editor(&screen.editor), service(&screen.service), controller(&screen.controller), levelPanel(&screen.level),
      goalsPanel(&screen.goals), isWide(screen.isWide), rowHeight(screen.isWide ? 96 : 68),
      makeButton(std::move(screen.makeButton)), lineMenu("Line", Base::Vector2(), LineMenuSize),
      page("Page", Base::Vector2(0, 100), Base::Vector2(1000, 1500), ToolWindow::Around::Closed) {}

// Runs one slice of the present task in each call, so that long work such as the bot's does not
// block the screen.
void EditorPages::Update() {
    if (!frameTask) return;
    try {
        // The task returns false when it is finished. It is cleared only after the call, since
        // clearing it from inside would destroy the function while it runs.
        if (!frameTask()) frameTask = nullptr;
    } catch (const std::exception& error) { // the bot can't play the level
        // Also ends the task: ShowMessage() opens a page, and OpenPage() resets frameTask.
        // Otherwise the same error would return with the next call.
        ShowMessage(error.what());
    }
}

void EditorPages::Close() {
    lineMenu.Show(false);
    ClosePage();
}

// A task writes its results to the page, so it ends together with it.
void EditorPages::ClosePage() {
    frameTask = nullptr;
    page.Show(false);
}

void EditorPages::Draw() {
    EditedLevel& level = editor->Edited;
    // Both helpers return functions that outlive this call, which is why they capture their
    // arguments by value.
    const auto move = [this](int step) { return [this, step] { Move(step); }; };
    const auto open = [this](void (EditorPages::*fill)()) {
        return [this, fill] { OpenPage([this, fill] { (this->*fill)(); }); };
    };
    // Only picks the icon. What a click does depends on IsLocked(), which is a separate state.
    const bool canBeSaved = level.CheckVersionCompatibility();
    Button lock{"Версия " + level.OriginalEditorVersion(),
                [&level] { level.Action(SetEditorLockCommand(!level.IsLocked())); },
                Engine::App().content.Load<Engine::Sprite>(canBeSaved ? "editor/Unlocked" : "ui/Lock")};
    lock.isNamed = true;
    // While the panel for goals is shown, only that one is redrawn, and it carries the version
    // button. The level panel keeps its old content until a later call.
    if (goalsPanel->IsShown()) {
        goalsPanel->Clear();
        return DrawGoals(*goalsPanel, lock);
    }
    // The ten buttons of the second grid take two rows of five, or four rows on a wide screen.
    const std::size_t columns = isWide ? 3 : 5;
    levelPanel->Clear();
    levelPanel->AddGrid({{"<", move(-1)},
                         {editor->LevelName() + (level.IsSaved() ? "" : " *"), {}},
                         {">", move(1)},
                         {"Отменить", [&level] { level.TryUndo(); }},
                         {"Вернуть", [&level] { level.TryRedo(); }},
                         lock},
                        isWide ? 3 : 6, rowHeight);
    if (!editor->KeepsChanges()) levelPanel->AddLine("Черновик не записывается: не забывайте сохранять", rowHeight);
    levelPanel->AddGrid(
        {{"Новый", [this] { OpenPage([this] { FillNew({}); }); }},
         {"Открыть", open(&EditorPages::FillLevels)},
         {"Сохранить", [this] { Save(); }},
         {"Сохранить как", open(&EditorPages::FillSaveAs)},
         {"В корзину",
          [this, &uid = editor->LevelUid()] {
              // Does nothing for a level without a file, or for one that is in the trash already.
              if (uid.empty() || ChainOf(uid) == LevelEditor::TrashChain) return;
              Ask("Удаление уровня", "Отправить текущий уровень в мусорную корзину?",
                  [this] {
                      // MoveToTrash() returns the reason for a failure; an empty text means
                      // success.
                      const std::string problem = editor->MoveToTrash();
                      if (!problem.empty()) ShowMessage(problem);
                  },
                  {});
          }},
         {"Проверить",
          [this] {
              // The page with the good news opens only if ShowProblems() has found nothing to
              // show, as both would use the same page.
              if (!ShowProblems(CommitInput().ValidateWithGuide()))
                  OpenPage([this] { page.AddLine("Уровень в порядке"); });
          }},
         {"Играть", [this] { Play(); }},
         {"Бот", open(&EditorPages::FillBot)},
         {"Снимок", [this] { pictureRoutine.Start([name = editor->LevelName()] { return SaveLevelPicture(name); }); }},
         {"Закрыть",
          [this] {
              // Changes are discarded inside the function, so only once the level may really be
              // closed.
              EndEditLevel([this] {
                  editor->DiscardChanges();
                  controller->StopCurrentSession();
              });
          }}},
        columns, rowHeight);

    // The seed's buttons come first, followed by the tools that work on the level as a whole.
    std::vector<Button> levelButtons = SeedButtons();
    for (const FeatureControl& tool : level.Controls()) {
        const bool isMode = tool.Id.FeatureId == RemoveElement().FeatureId; // its button is among the tools
        // Tools for cells or borders are skipped here, since they need a place to be used on.
        if (tool.CellActions || tool.BorderActions || isMode || !level.HasButton(tool)) continue;
        Button button = makeButton(tool);
        button.isMarked = level.IsOn(tool.Id);
        // A tool without a config acts as a switch. One that is configurable keeps the action that
        // makeButton() gave it.
        if (tool.GlobalActions && !button.isConfigurable)
            button.onPressed = [&level, id = tool.Id, isOn = button.isMarked] {
                // `isOn` is the state at the time of drawing. A click sends the opposite of it, so
                // the panel must be redrawn after each change.
                level.Action(UseGlobalFeatureControlCommand{id, !isOn});
            };
        levelButtons.push_back(std::move(button));
    }
    levelPanel->AddGrid(levelButtons, columns, rowHeight);
    // Passes no version button, because the first grid shows it already.
    DrawGoals(*levelPanel, {});
}

/// A click on a goal opens the window in which goals and moves are set.
void EditorPages::DrawGoals(ToolWindow& panel, const Button& versionButton) {
    constexpr std::size_t Slots = 4;
    const auto configure = [this] {
        // Every button of this row gets this same action, so it makes no difference which goal is
        // clicked.
        editor->Edited.Action(EditGlobalConfigFeatureControlCommand(
            {{FeatureType::BoardComponent, std::string(LevelObjectivesBoardComponentData::Name)}, 0}));
    };
    const auto& objectives = *std::as_const(editor->Edited.Board()).GetComponent<ILevelObjectivesBoardComponent>();
    const auto goals = objectives.ObjectivesToWin(), toLose = objectives.ObjectivesToLose();
    std::vector<Button> buttons;
    for (const ILevelObjective* goal : goals) {
        const auto kind = goal->ObjectiveType();
        buttons.push_back(ObjectButton(service->iconFactory, goal->EntityData(), configure));
        buttons.push_back({kind == LevelObjectiveType::CollectNObjects     ? std::to_string(goal->InitialValue())
                           : kind == LevelObjectiveType::CollectAllObjects ? "все"
                                                                           : "",
                           configure});
    }
    // Fills the row up to four goals: with one goal, three dashes follow. With four or more, none
    // do.
    for (std::size_t i = goals.size(); i < Slots; ++i) buttons.push_back({"—", configure});
    // The first objective to lose is taken as the number of moves; a level without one shows 0.
    buttons.push_back({Base::Format("Ходов: {0}", toLose.empty() ? 0 : toLose.front()->InitialValue()), configure});
    if (!versionButton.text.empty()) buttons.push_back(versionButton);
    panel.AddRow(buttons, rowHeight);
}

/// An empty text means 0.
static Button SeedField(const std::shared_ptr<int>& seed) {
    Button field = NumberField([seed] { return *seed; },
                               [seed](int typed) {
                                   // A number out of range is ignored, so the last valid seed
                                   // stays in force.
                                   if (typed >= 0 && typed <= GameData::SeedMaxValue) *seed = typed;
                               });
    field.settlesWithEachKey = true;
    // Wraps the reader that NumberField() made. The original is copied into the capture first;
    // calling field.onTyped here would call this function again.
    field.onTyped = [read = field.onTyped](const std::string& typed) { read(typed.empty() ? "0" : typed); };
    return field;
}

// Puts the level's own seed into the field, which drops a number that was typed but not applied.
void EditorPages::ResetSeedField() {
    const Game& game = editor->Edited.Game();
    // With random seeds, or with none stored, the field keeps its last value.
    if (!game.IsSeedRandom && !game.Seeds.empty()) *seed = game.Seeds.front();
}

/// The switch for random seeds takes effect at once; a typed seed must be applied.
std::vector<Button> EditorPages::SeedButtons() {
    EditedLevel& level = editor->Edited;
    const bool isRandom = level.Game().IsSeedRandom;
    std::vector<Button> buttons{{.text = "Случайный сид",
                                 .onPressed =
                                     [this, isRandom] {
                                         // Sends no seeds, so the level keeps its list and gets
                                         // the same seed back when random seeds are switched off
                                         // again. The field is refreshed afterwards, because it
                                         // depends on the new state.
                                         editor->Edited.Action(ChangeSeedCommand{!isRandom});
                                         ResetSeedField();
                                     },
                                 .isMarked = isRandom,
                                 .isSwitch = true}};
    // Random seeds leave nothing to type, so the field is missing then.
    if (!isRandom) buttons.insert(buttons.end(), {{"Сид", {}}, SeedField(seed)});
    buttons.push_back(
        {"Применить", [&level, isRandom, seed = seed] {
             // Captures the pointer and not the number, so it applies what stands in the field at
             // the time of the click.
             level.Action(ChangeSeedCommand{isRandom, isRandom ? level.Game().Seeds : std::vector{*seed}});
         }});
    return buttons;
}

// --- pages

void EditorPages::OpenPage(const std::function<void()>& fill) {
    // Must come before fill(), which may set a new task, as FillBot() does.
    frameTask = nullptr;
    page.Clear();
    page.SetHead({{"Закрыть", [this] { ClosePage(); }}}, 80);
    page.Show(true);
    // Runs before OpenPage() returns. Callers may therefore pass functions that capture their
    // local variables by reference, but buttons made inside must own what they use.
    fill();
}

// Shows a question with two answers. The button at the head of the page closes it without calling
// either function.
void EditorPages::Ask(const std::string& title, const std::string& question, Act yes, Act no) {
    OpenPage([&] {
        // Hides the page first and calls the function after that, so the function can open a page
        // of its own. An empty function means that the answer only closes the question.
        const auto closeAndCall = [this](const Act& act) {
            return [this, act] {
                page.Show(false);
                if (act) act();
            };
        };
        if (!title.empty()) page.AddLine(title, 80);
        page.AddLine(question, 150);
        page.AddRow({{"Да", closeAndCall(yes)}, {"Нет", closeAndCall(no)}}, 120);
    });
}

// Calls `act` at once if there is nothing to save. Otherwise "yes" saves first and leaves the call
// to Save(), "no" calls it without saving, and closing the question cancels everything.
void EditorPages::AskToSave(bool hasChanges, const Act& act) {
    if (!hasChanges) return act();
    Ask(
        "", "Изменения уровня не были сохранены. Сохранить изменения?", [this, act] { Save(act); }, act);
}

// Replaces the page that is open, including anything typed there, and ends a running task.
void EditorPages::ShowMessage(const std::string& text) {
    Engine::Log::Warning(text);
    OpenPage([&] { page.AddLine(text, 150); });
}

// `uid` is copied into the function, since that may run only after the designer has answered a
// question.
void EditorPages::Open(const std::string& uid) {
    LeaveLevel([this, uid] {
        page.Show(false);
        if (!editor->Open(uid)) ShowMessage("Уровень " + NameOfLevel(uid) + " повреждён или исчез");
    });
}

// A step of -1 goes to the level before, 1 to the next one. A level without a uid has no
// neighbours, so failing there shows no message.
void EditorPages::Move(int step) {
    LeaveLevel([this, step] {
        if (!editor->Move(step) && !editor->LevelUid().empty()) // the end of the chain is no error
            ShowMessage("Соседний уровень повреждён");
    });
}

void EditorPages::FillLevels() {
    // Comes first, so that the list below fits the files as they are now.
    editor->Refresh();
    if (Engine::App().device.platform == Engine::PlatformKind::Desktop) {
        Engine::SceneObject& folder =
            page.AddRow({{"Папка: " + editor->Folder(),
                          [this] { OpenPage([this] { FillFolders(Engine::App().settings.dataFolder); }); }}},
                        70);
        // Red marks that no folder of levels was found.
        if (!FindLevelRepositoryFolder()) folder.Children().front()->Get<Engine::Image>()->SetColor({1, 0, 0, 1});
    }
    const CurrentLevelSetter setter(service->host);
    // Shared by the field, which writes it, and the button that applies it. Typing alone changes
    // nothing for the player.
    const auto number = std::make_shared<int>(setter.CurrentNumber());
    page.AddRow({{"Уровень игрока", {}},
                 NumberField([number] { return *number; }, [number](int typed) { *number = typed; }),
                 {"Применить", [setter, number] { setter.Apply(*number); }},
                 {"Сбросить", [this, setter] {
                      // Reset() doesn't touch `number`, so the page is built again.
                      setter.Reset();
                      OpenPage([this] { FillLevels(); }); // shows the new number
                  }}});
    page.AddSearch("Найти уровень", [this](const std::string& typed) { ListLevels(typed); });
    page.ShowMarked();
}

// Lists the chains with those levels whose DbgName() contains the filter; upper and lower case
// differ. The buttons show NameOfLevel(), which is a different call.
void EditorPages::ListLevels(const std::string& filter) {
    for (auto& chain : editor->Repository().Chains()) {
        std::vector<Button> levels;
        for (const Level& level : chain->Levels())
            if (level.DbgName().find(filter) != std::string::npos)
                levels.push_back({.text = NameOfLevel(level.Uid()),
                                  .onPressed = [this, uid = level.Uid()] { Open(uid); },
                                  .isMarked = level.Uid() == editor->LevelUid()});
        // A search hides chains without a match. Without a filter, chains that have no levels are
        // listed as well.
        if (levels.empty() && !filter.empty()) continue;
        const auto takePictures = [this, chain] {
            PrepareTrial();
            // The last argument runs when the pictures are done. It captures the two pointers and
            // not `this`, so it does not depend on the pages, and it takes back the IsTried set by
            // PrepareTrial().
            SaveLevelPictures(*controller, *chain, [editor = editor, controller = controller] {
                editor->IsTried = false; // the editor ends with the pictures, too
                controller->StopCurrentSession();
            });
        };
        std::vector<Button> header{{chain->Name(), {}},
                                   {"Снимки всех", [this, takePictures] { LeaveLevel(takePictures); }}};
        // Only the chain with this name can be exchanged with a table.
        if (chain->Name() == LevelSheet::ChainName)
            header.push_back({"Таблица", [this, chain] { OpenPage([&] { FillSheet(chain); }); }});
        page.AddRow(header, 70);
        page.AddGrid(levels, 8, 80);
    }
}

/// Lets the designer choose the folder of levels, for the editor and the game on this device.
void EditorPages::FillFolders(const std::string& initialFolder) {
    namespace fs = std::filesystem;
    const std::string folder = fs::absolute(initialFolder).string(); // a relative path may have no parent
    // Each step opens the page again for another folder. At the root, parent_path() returns the
    // root itself, so going up stays there.
    const auto show = [this](const fs::path& target) {
        return [this, name = target.string()] { OpenPage([&] { FillFolders(name); }); };
    };
    const auto choose = [this, folder] {
        LeaveLevel([this, folder] {
            editor->DiscardChanges(); // else SetFolder() would keep them
            editor->SetFolder(folder);
            OpenPage([this] { FillLevels(); });
        });
    };
    page.AddLine(folder, 70);
    page.AddRow({{"Выше", show(fs::path(folder).parent_path())},
                 {"Выбрать эту папку", choose},
                 {"Уровни игры", [this] { editor->ForgetFolder(); }}});

    std::vector<fs::path> subfolders;
    // With an error code, a folder that can't be read gives an empty list instead of an exception,
    // and an error on the way ends the loop.
    std::error_code ignoredError; // some folders can't be read
    for (fs::directory_iterator entry(folder, ignoredError), end; entry != end; entry.increment(ignoredError))
        if (entry->is_directory(ignoredError)) subfolders.push_back(entry->path());
    // The file system promises no order.
    std::ranges::sort(subfolders);
    std::vector<Button> folders;
    for (auto& path : subfolders) folders.push_back({path.filename().string(), show(path)});
    page.AddGrid(folders, 3, 80);
}

void EditorPages::FillSheet(const std::shared_ptr<LevelChain>& chain) {
    // A field bound to one stored preference, written with each change, without a button to
    // confirm. `key` is kept as a view, so it must be a constant that outlives the page.
    const auto setting = [](std::string_view key) {
        auto& preferences = Engine::App().preferences;
        return Button{.text = preferences.GetText(key),
                      .onTyped = [key, &preferences](const std::string& typed) { preferences.SetText(key, typed); }};
    };
    // Makes the function for one transfer: `operation` is Upload or Download, `done` an optional
    // step for the end.
    const auto start = [this, chain](void (LevelSheet::*operation)(LevelChain&, LevelSheet::Done), const Act& done) {
        return [this, chain, operation, done] {
            // Created at the first transfer and kept for later ones.
            if (!sheet) sheet = std::make_unique<LevelSheet>(sheets, service->host.features.GetRules(nullptr));
            OpenPage([&] {
                // A reference that can be tested: the page may have been closed or refilled before
                // the result arrives. `done` is called even then.
                const Engine::Ref<Engine::Text> text = &page.AddLine("…");
                ((*sheet).*operation)(*chain, [text, chain, done](const std::string& result) {
                    if (text) text->SetText(result);
                    if (done) done();
                });
            });
        };
    };
    const Act reopenLevel = lifetime.Guard([this] { // the table may have changed the open level
        // A level with unsaved changes is left alone, since opening it again would lose them. The
        // uid is copied because it belongs to the editor, which may change it while opening.
        if (editor->Edited.IsSaved() && !editor->LevelUid().empty()) editor->Open(std::string(editor->LevelUid()));
    });
    page.AddRow({{"Адрес службы", {}}, setting(SheetsClient::AddressKey)});
    page.AddRow({{"Таблица", {}}, setting(SheetsClient::TableKey)});
    page.AddRow({{"Файл доступа", {}}, setting(SheetsKey::CredentialsKey)});
    page.AddRow({{"Право", {}}, setting(SheetsKey::ScopeKey)});
    page.AddRow({{"Пользователь", {}}, setting(SheetsKey::UserKey)});
    page.AddRow({{"Отправить",
                  [this, start] {
                      Ask("Отправка данных",
                          "Отправить данные уровней в таблицу?\nТекущие значение в таблице будут утеряны!",
                          start(&LevelSheet::Upload, {}), {});
                  }},
                 {"Получить", [this, start, reopenLevel] { LeaveLevel(start(&LevelSheet::Download, reopenLevel)); }}});
}

// `initial` fills the form, so the page can be rebuilt without losing what was typed.
void EditorPages::FillNew(const NewLevel& initial) {
    const auto newLevel = std::make_shared<NewLevel>(initial);
    const auto field = [newLevel](int NewLevel::*value) { // a text that is no number is no valid size
        return Button{.text = std::to_string((*newLevel).*value),
                      .onTyped = [newLevel, value](const std::string& typed) {
                          (*newLevel).*value = Base::ParseNumber<int>(typed).value_or(0);
                      }};
    };
    const auto create = [this, newLevel] {
        // Also rejects text that is no number, which `field` has turned into 0.
        const auto fits = [](int side) { return side > 1 && side <= BoardData::MaxSide; };
        if (!fits(newLevel->Width) || !fits(newLevel->Height)) {
            Engine::Log::Warning("can't Create new board due to input");
            // Adds the message to the open page, so the typed sizes stay there.
            return void(page.AddLine(Base::Format("Стороны поля: от 2 до {0}", BoardData::MaxSide), 60));
        }
        OpenNew(MakeNewLevel(newLevel->Width, newLevel->Height, newLevel->Seeds()));
    };
    const auto changeSeed = [this, newLevel] {
        // Works on a copy, which FillNew() copies once more for the new page, whose fields depend
        // on the switch.
        NewLevel changed = *newLevel;
        changed.IsSeedRandom = !changed.IsSeedRandom;
        // The remainder brings the number into the range from 0 to SeedMaxValue, both included.
        if (!changed.IsSeedRandom) changed.Seed = static_cast<int>(Base::FreshSeed() % (GameData::SeedMaxValue + 1));
        OpenPage([&] { FillNew(changed); });
    };
    page.AddRow({{"Ширина", {}}, field(&NewLevel::Width), {"Высота", {}}, field(&NewLevel::Height)});
    std::vector<Button> seed{{.text = "Случайный сид", .onPressed = changeSeed, .isMarked = newLevel->IsSeedRandom}};
    // The pointer leads to the Seed inside the shared NewLevel and keeps that whole object alive.
    if (!newLevel->IsSeedRandom) seed.push_back(SeedField({newLevel, &newLevel->Seed}));
    page.AddRow(seed);
    page.AddRow(
        {{"Создать", create}, {"Создать банк", [this, newLevel] { OpenNew(MakeBankLevel(newLevel->Seeds())); }}});
}

// The new level is already built and only waits here, so refusing to leave the present one costs
// nothing but that object.
void EditorPages::OpenNew(const std::shared_ptr<LevelData>& level) {
    LeaveLevel([this, level] {
        page.Show(false);
        editor->OpenNew(level);
    });
}

void EditorPages::FillSaveAs() {
    // A level that fails the check gets no form for its name.
    if (!Validate()) return;
    const std::string& uid = editor->LevelUid();
    // A level that was never saved is offered the chain "test".
    FillNames(uid.empty() ? "test" : ChainOf(uid), NameOfLevel(uid));
}

// Takes the names as parameters so that the form can come back with what was typed, after an error
// or a refused overwrite.
void EditorPages::FillNames(const std::string& presentChain, const std::string& presentName) {
    const auto chain = std::make_shared<std::string>(presentChain), name = std::make_shared<std::string>(presentName);
    const auto reopen = [this, chain, name] { OpenPage([&] { FillNames(*chain, *name); }); };
    const auto save = [this, chain, name, reopen] {
        // Only logs a warning; the form stays open for another try.
        if (chain->empty()) return Engine::Log::Warning("chain name can't be empty");
        const std::string problem = editor->SaveAs(*chain, *name);
        if (problem.empty()) return page.Show(false);
        Engine::Log::Error(problem);
        OpenPage([&] {
            page.AddLine("Ошибка", 80);
            page.AddLine(problem, 100);
            page.AddRow({{"OK", reopen}, {"Закрыть", reopen}});
        });
    };
    // Asks before it replaces a file. The search refreshes the list first, so it finds files that
    // were added since the page was opened.
    const auto askAndSave = [this, chain, name, save, reopen] {
        const std::string item = Base::Format("{0}.{1}", *name, FileDescriptions::LevelExtension);
        if (!editor->RefreshAndFind(*chain + "/" + item)) return save();
        Ask("Сохранение уровня", "Уровень " + item + " уже существует!\nХотите перезаписать уровень?", save, reopen);
    };
    const auto typed = [](const std::shared_ptr<std::string>& text) {
        return Button{.text = *text,
                      .onTyped = [text](const std::string& value) { *text = value; },
                      .onSettled = [text] { return *text; }};
    };
    page.AddRow({{"Имя", {}}, typed(name)});
    page.AddRow({{"Папка", {}}, typed(chain)});
    page.AddRow({{"Сохранить", askAndSave}});
    std::vector<Button> chains;
    // One click on a chain chooses it and saves at once. The choice goes into the shared text, so
    // the form shows it if it has to be opened again.
    for (auto& existing : editor->Repository().Chains())
        chains.push_back({existing->Name(), [chain, askAndSave, other = existing->Name()] {
                              *chain = other;
                              askAndSave();
                          }});
    if (!chains.empty()) page.AddLine("Или сохранить в папку:", 70);
    page.AddGrid(chains, 4, 80);
}

/// The menu opens beside the number of the row or column, and stays open, so that several lines can be added.
void EditorPages::ShowLineMenu(CoordGridDirection direction, int line, Base::Vector2 screenPoint) {
    constexpr float Gap = 35, Height = 86;
    const bool isRow = direction == CoordGridDirection::Vertical;
    const auto act = [this](auto command) { return [this, command] { editor->Edited.Action(command); }; };
    lineMenu.Clear();
    for (const Button& button :
         {Button{isRow ? "Вставить ниже" : "Вставить слева", act(AddBoardLineCommand{direction, line})},
          Button{isRow ? "Вставить выше" : "Вставить справа", act(AddBoardLineCommand{direction, line + 1})},
          Button{"Удалить", act(RemoveBoardLineCommand{direction, line})},
          Button{"Закрыть", [this] { lineMenu.Show(false); }}})
        lineMenu.AddRow({button}, Height);
    lineMenu.Show(true);
    // Beside the number for a row, and shifted along the other axis for a column, so that the menu
    // doesn't cover it.
    lineMenu.PlaceBeside(screenPoint, isRow ? Base::Vector2(Gap, 0) : Base::Vector2(0, -Gap));
}

/// Plays the level in its current state a hundred times for each BotHand, one attempt per frame, and shows the results.
void EditorPages::FillBot() {
    constexpr std::size_t Attempts = 100;
    // The order matters below: an index here is also the index in `summaries`, and Compare() gets
    // them in this order.
    static constexpr BotHand Hands[] = {BotHand::Bot, BotHand::Casual, BotHand::Beginner};
    auto& preferences = Engine::App().preferences;
    page.AddLine("Когда бот играет на экране:", 60);
    AddNumber(
        page, "Попыток на уровень",
        static_cast<int>(preferences.GetInteger(BotRun::MaxAttemptsKey, BotRun::MaxAttempts)),
        [&preferences](int attempts) {
            // At least one attempt. The corrected number is stored and returned.
            attempts = std::max(attempts, 1);
            preferences.SetInteger(BotRun::MaxAttemptsKey, attempts);
            return attempts;
        },
        [this] { OpenPage([this] { FillBot(); }); });
    Engine::Text& text = page.AddLine("", 400);
    // Takes its own copy of the level, so later edits don't mix into the results. The lambda is
    // mutable because its counters live in the captures.
    frameTask = [summaries = std::array<BotSummary, std::size(Hands)>(), shown = Engine::Ref(&text),
                 rules = service->host.features.GetRules(nullptr), level = CommitInput().SaveLevel(),
                 name = editor->LevelName(), played = std::size_t(0)]() mutable {
        // Takes turns: attempts 0, 1 and 2 go to Bot, Casual and Beginner, 3 to Bot again. So the
        // results shown on the way rest on nearly equal numbers of attempts.
        const std::size_t hand = played % std::size(Hands);
        BotAttemptResult result = PlayAttempt(rules, level, Base::FreshSeed(), {.Hand = Hands[hand]});
        result.Level = name;
        summaries[hand].Process(result);
        if (shown) shown->SetText(Compare(summaries[0], summaries[1], summaries[2]));
        // Ends after 100 * 3 = 300 attempts. `played` is raised before the comparison, so the last
        // one has index 299.
        return ++played < Attempts * std::size(Hands);
    };
}

// --- actions

bool EditorPages::ShowProblems(const ProblemList& problems) {
    // The result tells the caller whether a page with problems has been opened; false leaves the
    // present page untouched.
    if (!problems.HasProblems()) return false;
    for (auto& problem : problems.AllProblems()) Engine::Log::Warning(problem.Text);
    OpenPage([&] {
        for (auto& problem : problems.AllProblems()) page.AddLine(problem.Text, 100);
    });
    return true;
}

// `done` is called only after a successful write. A level without a uid goes to the page for a new
// name instead, and `done` is not called there.
void EditorPages::Save(const Act& done) {
    if (!Validate()) return;
    if (editor->LevelUid().empty()) return OpenPage([this] { FillSaveAs(); });
    // A file changed by something else is overwritten only after a question, and declining leaves
    // both the file and the edits as they are.
    if (!editor->HasFileChanged()) return Write(done);
    Ask("Сохранение уровня", "Файл уровня изменился с тех пор, как он был открыт.\nХотите перезаписать уровень?",
        [this, done] { Write(done); }, {});
}

void EditorPages::Write(const Act& done) {
    // Returns before `done`, so a failed save never goes on to an action that would drop the
    // changes.
    if (!editor->Save()) return ShowMessage("Уровень не сохранён: файл не записывается. Возможно, диск полон");
    if (done) done();
}

/// Lets the designer play a level. After a victory the next level of the chain follows, after a loss the same one.
/// `unsavedLevel` is for levels without a file.
static void StartTrial(IMatch3SessionsController& controller, const Match3Host& host, const std::string& uid,
                       const std::shared_ptr<const LevelData>& unsavedLevel, bool hasCheatsOpen = false) {
    // A level with a file becomes the current one of the meta game. One without a file is handed
    // over as data only.
    if (!unsavedLevel) host.metaGame.SetCurrentLevel(uid);
    const auto data = std::make_shared<Match3CheatGameSessionData>(uid, true);
    auto& args = data->SessionArgs();
    args.customLevelData = unsavedLevel;
    args.cheatPanelActive = hasCheatsOpen;
    // Runs when the trial is over and starts the next one. It holds references to `controller` and
    // `host`, which must outlive the session.
    args.trialEnded = [&controller, &host](const Match3GameSessionArgs& played, bool isWon) {
        const std::string playedUid = played.levelUid; // cheats may have started another level
        // Empty after a loss, and also if the uid belongs to no known chain; both repeat the level
        // just played. So does a victory in the last level of a chain.
        LevelChain* chain = isWon ? host.levels.TryGetChain(ChainOf(playedUid)) : nullptr;
        const Level* next = chain ? chain->TryGetNextLevel(playedUid) : nullptr;
        const auto* cheats = dynamic_cast<const Match3CheatGameSessionArgs*>(&played);
        // The next level is read from its file, so it gets no custom data; a repeated one keeps
        // its own. The cheat panel stays open if it was.
        StartTrial(controller, host, next ? next->Uid() : playedUid, next ? nullptr : played.customLevelData,
                   cheats && cheats->cheatPanelActive);
    };
    controller.LaunchEditorCheatSession(data);
}

/// Prepares a trial. Tutorials, which would dim the board, are off until the designer switches them on again.
void EditorPages::PrepareTrial() {
    // Whoever starts something here must see to the end as well: ListLevels() takes IsTried back
    // itself when the pictures are done.
    editor->IsTried = true;
    Engine::App().The<TutorialCheats>().IsEnabled = false;
}

/// Returns why the level can't begin, or an empty text. Other faults don't keep designers from trying it.
static std::string FindObstacle(const std::shared_ptr<const GameRules>& rules,
                                const std::shared_ptr<const LevelData>& level) {
    // Starts the level once in a temporary game, which is dropped at once, and turns an exception
    // into a text for the designer.
    try {
        Game(rules, level).Start();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "";
}

void EditorPages::Play() {
    EndEditLevel([this] {
        // Looked up inside the function, so a file that has been written on the way here is found.
        const bool hasFile = editor->Repository().TryFindLevel(editor->LevelUid());
        // With a file, the trial plays what is stored there. Only without one is the level taken
        // from the editor.
        const auto unsavedLevel = hasFile ? nullptr : editor->Edited.SaveLevel();
        if (unsavedLevel) {
            const std::string obstacle = FindObstacle(service->host.features.GetRules(nullptr), unsavedLevel);
            if (!obstacle.empty()) return ShowMessage(obstacle);
        }
        // After the check, so that a level that can't begin leaves IsTried and the tutorials
        // unchanged.
        PrepareTrial();
        StartTrial(*controller, service->host, editor->LevelUid(), unsavedLevel);
    });
}

} // namespace Puzzle::Match3
