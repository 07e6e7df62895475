#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "engine/text/Text.h"
#include "match3/editor/EditorRules.h"
#include "match3/editor/EditorSession.h"
#include "match3/editor/LevelPictures.h"
#include "match3/editor/bot/Bot.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/editor/EditorValues.h"

#include <random>

/// What the editor shows of the level as a whole.
namespace Puzzle::Match3 {

using Button = ToolWindow::Button;

void Match3EditorSession::DrawLevel() {
    constexpr float Height = 68;
    EditedLevel& level = editor->Edited;
    const std::string name = editor->LevelUid().empty() ? std::string(LevelEditor::NewLevelName) : editor->LevelUid();
    const auto move = [this](int step) { return [this, step] { Leave([this, step] { editor->Move(step); }); }; };
    const auto open = [this](void (Match3EditorSession::*fill)()) {
        return [this, fill] { OpenPage([this, fill] { (this->*fill)(); }); };
    };
    levelPanel->Clear();
    levelPanel->AddRow({{"<", move(-1)},
                        {name + (level.IsSaved() ? "" : " *"), {}},
                        {">", move(1)},
                        {"Отменить", [&level] { level.TryUndo(); }},
                        {"Вернуть", [&level] { level.TryRedo(); }}},
                       Height);
    levelPanel->AddRow(
        {{"Новый", open(&Match3EditorSession::FillNew)},
         {"Открыть", open(&Match3EditorSession::FillLevels)},
         {"Сохранить", [this] { Save(); }},
         {"Сохранить как", open(&Match3EditorSession::FillSaveAs)},
         {"В корзину",
          [this] { Ask("Отправить текущий уровень в мусорную корзину?", [this] { editor->MoveToTrash(); }, {}); }}},
        Height);
    levelPanel->AddRow({{"Проверить",
                         [this] {
                             if (Validate()) OpenPage([this] { page->AddLine("Уровень в порядке"); });
                         }},
                        {"Играть", [this] { Play(); }},
                        {"Бот", open(&Match3EditorSession::FillBot)},
                        {"Снимок", [this] { StartRoutine(PictureLevel(editor->LevelUid())); }},
                        {"Закрыть", [this] { Leave([this] { controller->StopCurrentSession(); }); }}},
                       Height);

    std::vector<Button> ofLevel{{"Редактор пресетов", [this] { emission->Show(); }},
                                {"Редактор туториала", [this] { guide->Show(); }},
                                {"Ходы и сиды", open(&Match3EditorSession::FillSettings)}};
    for (const FeatureControl& tool : level.Controls()) {
        if (!tool.GlobalActions || tool.CellActions) continue;
        const auto use = [this, &level, id = tool.Id, actions = tool.GlobalActions] {
            if (!actions->IsConfigurable()) return void(level.Action(UseGlobalFeatureControlCommand{id}));
            if (const auto record = actions->GetConfiguration(level.Game()))
                form->Show(record, [&level, id](const DataForm::Record& changed) {
                    level.Action(ConfigureFeatureControlCommand{id, changed});
                });
        };
        ofLevel.push_back({tool.UserHint, use, nullptr, tool.GlobalActions->IsActive(level.Game())});
    }
    levelPanel->AddGrid(ofLevel, 5, Height);
    levelPanel->AddRow(Goals(), Height);
}

std::vector<Button> Match3EditorSession::Goals() const {
    const auto& objectives = *editor->Edited.Board().GetComponent<ILevelObjectivesBoardComponent>();
    std::vector<Button> shown;
    for (const ILevelObjective* goal : std::as_const(objectives).ObjectivesToWin()) {
        shown.push_back(ObjectButton(service->iconFactory, goal->EntityData(), {}));
        const bool isSome = goal->ObjectiveType() == LevelObjectiveType::CollectNObjects;
        shown.push_back({isSome ? std::to_string(goal->InitialValue()) : "все", {}});
    }
    const auto toLose = std::as_const(objectives).ObjectivesToLose();
    shown.push_back({Base::Format("Ходов: {0}", toLose.empty() ? 0 : toLose.front()->InitialValue()), {}});
    return shown;
}

// --- pages

void Match3EditorSession::OpenPage(const std::function<void()>& fill) {
    work = nullptr;
    page->Clear();
    page->AddRow({{"Закрыть",
                   [this] {
                       work = nullptr;
                       page->Show(false);
                   }}},
                 80);
    fill();
    page->Show(true);
}

void Match3EditorSession::Ask(const std::string& question, Act yes, Act no) {
    OpenPage([&] {
        const auto answer = [this](const Act& act) {
            return [this, act] {
                page->Show(false);
                if (act) act();
            };
        };
        page->AddLine(question, 150);
        page->AddRow({{"Да", answer(yes)}, {"Нет", answer(no)}}, 120);
    });
}

void Match3EditorSession::Leave(const Act& act) {
    if (editor->Edited.IsSaved()) return act();
    Ask(
        "Изменения уровня не были сохранены. Сохранить изменения?",
        [this, act] {
            Save();
            if (editor->Edited.IsSaved()) act();
        },
        act);
}

void Match3EditorSession::FillLevels() {
    const auto folder = std::make_shared<std::string>(editor->Folder());
    const auto change = [this, folder] {
        const bool isThere = editor->SetFolder(*folder);
        OpenPage([&] { isThere ? FillLevels() : void(page->AddLine("Нет такой папки: " + *folder, 100)); });
    };
    page->AddRow({{*folder, {}, nullptr, false, [folder](const std::string& typed) { *folder = typed; }},
                  {"Сменить папку", [this, change] { Leave(change); }}},
                 70);
    for (auto& chain : editor->Repository().Chains()) {
        const auto pictures = [this, chain] {
            PictureLevels(*controller, *chain, [editor = editor, service = service, controller = controller] {
                OpenEditor(*editor, *service, *controller);
            });
        };
        page->AddRow({{chain->Name(), {}},
                      {"Таблица", [this, chain] { OpenPage([&] { FillSheet(chain); }); }},
                      {"Снимки всех", [this, pictures] { Leave(pictures); }}},
                     70);
        std::vector<Button> levels;
        for (const Level& level : chain->Levels())
            levels.push_back({NameOfLevel(level.Uid()), [this, uid = level.Uid()] {
                                  Leave([this, uid] {
                                      page->Show(false);
                                      editor->Open(uid);
                                  });
                              }});
        page->AddGrid(levels, 8, 80);
    }
}

void Match3EditorSession::FillSheet(const std::shared_ptr<LevelChain>& chain) {
    const auto setting = [](std::string_view key) {
        auto& preferences = Engine::App().preferences;
        return Button{preferences.GetText(key), {}, nullptr, false, [key, &preferences](const std::string& typed) {
                          preferences.SetText(key, typed);
                      }};
    };
    const auto start = [this, chain](void (LevelSheet::*work)(LevelChain&, LevelSheet::Done)) {
        return [this, chain, work] {
            if (!sheet) sheet = std::make_unique<LevelSheet>(sheets, service->host.features.GetRules(nullptr));
            OpenPage([&] {
                const Engine::Ref<Engine::Text> text = &page->AddLine("…");
                ((*sheet).*work)(*chain, [text, chain](const std::string& how) {
                    if (text) text->SetText(how);
                });
            });
        };
    };
    page->AddRow({{"Адрес службы", {}}, setting(SheetsClient::AddressKey)});
    page->AddRow({{"Таблица", {}}, setting(SheetsClient::TableKey)});
    page->AddRow({{"Отправить",
                   [this, start] {
                       Ask("Отправить данные уровней в таблицу? Текущие значение в таблице будут утеряны!",
                           start(&LevelSheet::Upload), {});
                   }},
                  {"Получить", start(&LevelSheet::Download)}});
}

void Match3EditorSession::FillNew() {
    struct Size {
        int width = 9, height = 9;
    };
    const auto size = std::make_shared<Size>();
    const auto field = [size](int Size::* side) {
        return Button{std::to_string((*size).*side), {}, nullptr, false, [size, side](const std::string& typed) {
                          if (const auto number = Base::ParseNumber<int>(typed)) (*size).*side = *number;
                      }};
    };
    const auto open = [this](const std::function<std::shared_ptr<LevelData>()>& make) {
        return [this, make] {
            Leave([this, make] {
                page->Show(false);
                if (const auto level = make()) editor->OpenNew(level);
            });
        };
    };
    page->AddRow({{"Ширина", {}}, field(&Size::width), {"Высота", {}}, field(&Size::height)});
    page->AddRow({{"Создать", open([size]() -> std::shared_ptr<LevelData> {
                       const auto fits = [](int side) { return side > 1 && side <= BoardData::MaxSide; };
                       return fits(size->width) && fits(size->height) ? MakeNewLevel(size->width, size->height)
                                                                      : nullptr;
                   })},
                  {"Создать банк", open([] { return MakeBankLevel(); })}});
}

void Match3EditorSession::FillSaveAs() {
    if (!Validate()) return;
    const std::string& uid = editor->LevelUid();
    const auto chain = std::make_shared<std::string>(uid.empty() ? "test" : uid.substr(0, uid.find('/')));
    const auto name = std::make_shared<std::string>(NameOfLevel(uid));
    const auto field = [](const std::shared_ptr<std::string>& text) {
        return Button{*text, {}, nullptr, false, [text](const std::string& typed) { *text = typed; }};
    };
    const auto save = [this, chain, name] {
        const std::string problem = editor->SaveAs(*chain, *name);
        if (!problem.empty()) return OpenPage([&] { page->AddLine("Ошибка: " + problem, 100); });
        page->Show(false);
        DrawLevel();
    };
    const auto askAndSave = [this, chain, name, save] {
        const std::string target = Base::Format("{0}/{1}.{2}", *chain, *name, FileDescriptions::LevelExtension);
        if (!editor->Repository().TryFindLevel(target)) return save();
        Ask("Уровень " + target + " уже существует! Хотите перезаписать уровень?", save, {});
    };
    page->AddRow({{"Папка", {}}, field(chain)});
    page->AddRow({{"Имя", {}}, field(name)});
    page->AddRow({{"Сохранить", askAndSave}});
}

void Match3EditorSession::FillSettings() {
    EditedLevel& level = editor->Edited;
    const Game& game = level.Game();
    const auto toLose = std::as_const(game.Board()).GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToLose();
    const auto again = [this] { OpenPage([this] { FillSettings(); }); };
    AddNumber(
        *page, "Ходов", toLose.empty() ? 0 : toLose.front()->InitialValue(),
        [&level](int moves) { return level.Action(ChangeLoseObjectivesCommand{moves}), moves; }, again);
    const std::vector<std::int32_t> seeds = game.Seeds;
    page->AddRow({{"Случайный сид",
                   [&level, seeds, again, isRandom = game.IsSeedRandom] {
                       level.Action(ChangeSeedCommand{!isRandom, seeds.empty() ? std::vector{0} : seeds});
                       again();
                   },
                   nullptr, game.IsSeedRandom}});
    if (!game.IsSeedRandom)
        AddNumber(
            *page, "Сид", seeds.empty() ? 0 : seeds.front(),
            [&level](int seed) {
                if (seed >= 0 && seed <= GameData::SeedMaxValue) level.Action(ChangeSeedCommand{false, {seed}});
                return seed;
            },
            again);
    if (level.OriginalEditorVersion() == EditedLevel::EditorVersion) return;
    page->AddRow({{"Версия редактора " + level.OriginalEditorVersion() + ": разрешить правку",
                   [&level, again] {
                       level.LockEditWithDifferentVersion(level.CheckVersionCompatibility());
                       again();
                   },
                   nullptr, level.CheckVersionCompatibility()}});
}

void Match3EditorSession::FillLine(CoordGridDirection direction, int line) {
    const bool isRow = direction == CoordGridDirection::Vertical;
    const auto act = [this](auto command) {
        return [this, command] {
            page->Show(false);
            editor->Edited.Action(command);
        };
    };
    page->AddLine((isRow ? "Ряд " : "Колонка ") + std::to_string(line));
    page->AddRow({{isRow ? "Вставить ниже" : "Вставить слева", act(AddBoardLineCommand{direction, line})},
                  {isRow ? "Вставить выше" : "Вставить справа", act(AddBoardLineCommand{direction, line + 1})},
                  {"Удалить", act(RemoveBoardLineCommand{direction, line})}});
}

/// Plays the level as it is now, again and again.
void Match3EditorSession::FillBot() {
    constexpr int Attempts = 100;
    Engine::Text& text = page->AddLine("", 400);
    work = [summary = BotSummary(), shown = Engine::Ref(&text), rules = service->host.features.GetRules(nullptr),
            level = editor->Edited.SaveLevel(), name = editor->LevelUid(), left = Attempts]() mutable {
        BotAttemptResult result = PlayAttempt(rules, level, std::random_device()());
        result.Level = name;
        summary.Process(result);
        if (shown) shown->SetText(summary.ToText());
        return --left > 0;
    };
}

// --- what is done with the level

bool Match3EditorSession::Validate() {
    const ProblemList problems = editor->Edited.Validate();
    if (!problems.HasProblems()) return true;
    OpenPage([&] {
        for (auto& problem : problems.AllProblems()) page->AddLine(problem.Text, 100);
    });
    return false;
}

void Match3EditorSession::Save() {
    if (!Validate()) return;
    if (editor->LevelUid().empty() || !editor->Save()) return OpenPage([this] { FillSaveAs(); });
    DrawLevel();
}

void Match3EditorSession::Play() {
    const auto data = std::make_shared<Match3GameSessionData>(editor->LevelUid(), true);
    data->SessionArgs().customLevelData = editor->Edited.SaveLevel();
    controller->LaunchGame(data);
}

} // namespace Puzzle::Match3
