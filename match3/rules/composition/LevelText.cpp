/*
 * Turns the text form of a level into LevelData, one line at a time. Until the line "board", each
 * line is a setting, a preset or the meaning of a letter; after it, each line that isn't empty is
 * a row of the drawing, so nothing else can follow the board. Settings collect in the reader's
 * members, while letters become squares that wait in a map. The last step knows the number of
 * rows, so only there are the board created, the letters looked up, the goals checked and the
 * collected components handed to the level.
 */
#include "match3/rules/composition/LevelText.h"

#include "base/Find.h"
#include "base/Text.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/guide/GuideData.h"
#include "match3/rules/guide/GuideWords.h"
#include "match3/rules/mechanisms/BeeHive.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/movement/Wall.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/spawning/CellFilling.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"

#include <map>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

/// Meaning of a letter in the drawing of the board.
struct Square {
    CellData Cell;
    // A wall lies on a border of the board and not in a cell, so the sides wait here until Put
    // knows the position.
    std::vector<BorderDirection> Walls;
    // Set by a "chip" without a colour that has no object before it. The chip then leaves no
    // object behind, and the parts that follow must take that into account.
    bool isFilledByRules = false;

    // Reads one part of a definition, such as "wall up", and adds it to what earlier parts left in
    // the square. The order of the parts matters, because "chip" looks at the objects before it,
    // and portals and elements look at isFilledByRules.
    void Add(LevelWords& words, const ElementWords& elements) {
        const std::string& keyword = words.Next();
        const auto addObject = [&](auto data) { Cell.Objects.push_back(std::move(data)); };
        if (keyword == "chip") {
            // a chip without a colour needs no object: the rules fill empty cells
            isFilledByRules = words.AtEnd() && Cell.Objects.empty();
            // A chip with a colour gets a record, and so does one that follows another object: in
            // "portal in 1, chip" the cell is no longer empty, so the rules wouldn't fill it.
            if (!isFilledByRules) addObject(std::make_shared<ChipCellObjectData>(words.Color(Color())));
        } else if (keyword == "hole") {
            // Only the flag changes. Other parts of the same definition still add their objects
            // and walls.
            Cell.IsActive = false;
        } else if (keyword == "spawner" && words.AtEnd()) {
            addObject(std::make_shared<SpawnerCellObjectData>());
        } else if (keyword == "spawner") {
            // The word is the name of a preset, which AddPreset stores as its Id. Nothing is
            // looked up here, so the "preset" or "cycle" line may come before or after the letter.
            addObject(std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, words.Next(), true));
        } else if (keyword == "bank") {
            Cell.Components.push_back(std::make_shared<CellTypeCellComponentData>(CellType::Bank));
        } else if (keyword == "flow") {
            auto flow = std::make_shared<GravityFlowCellComponentData>();
            flow->Direction = words.OneOf<Direction>({{"up", Direction::Up},
                                                      {"right", Direction::Right},
                                                      {"down", Direction::Bottom},
                                                      {"left", Direction::Left},
                                                      {"nowhere", Direction::None}});
            Cell.Components.push_back(flow);
        } else if (keyword == "portal") {
            // The direction comes before the number of the pair. "portal in 3" gives entrance 6
            // and exit 7, and "portal out 3" gets the same two ids in the opposite order. Pair 4
            // has 8 and 9, so pairs don't collide.
            const auto type = words.OneOf<PortalType>({{"in", PortalType::Entrance}, {"out", PortalType::Exit}});
            // Each end of a pair has an id of its own, and knows that of the other end.
            const int entranceId = 2 * words.Number(), exitId = entranceId + 1;
            // The portal itself makes the cell count as occupied, so the chip that was left to the
            // rules must now become a record, ahead of the portal.
            if (isFilledByRules) addObject(std::make_shared<ChipCellObjectData>(Color())); // the rules skip such cells
            if (type == PortalType::Entrance)
                addObject(std::make_shared<PortalCellObjectData>(type, entranceId, exitId));
            else
                addObject(std::make_shared<PortalCellObjectData>(type, exitId, entranceId));
        } else if (keyword == "wall") {
            Walls.push_back(words.OneOf<BorderDirection>({{"up", BorderDirection::Up},
                                                          {"right", BorderDirection::Right},
                                                          {"down", BorderDirection::Down},
                                                          {"left", BorderDirection::Left}}));
        } else {
            auto element = elements.Make(keyword, words);
            if (!element) throw std::runtime_error("There is no \"" + keyword + "\"");
            // A chip left to the rules needs a cell without objects, so only the listed elements
            // may follow it. If the chip is written last instead, it finds the element in the cell
            // and adds its own record.
            if (isFilledByRules && !Base::Contains(CellSharingElements, element->TypeId()))
                throw std::runtime_error("A \"chip\" without a colour must come after \"" + keyword + "\"");
            addObject(std::move(element));
        }
    }
};

// Takes the lines in order through Read and then gives the level through Finish. Finish moves the
// components away, so a reader serves for one level.
class LevelReader {
public:
    // These letters have a meaning in each level. They go through Define like the letters of the
    // text, so a level can give them another one.
    LevelReader() {
        Define('.', "chip");
        Define('#', "hole");
        Define('*', "chip, spawner");
    }

    // Expects a line without its comment and without spaces at the ends. The board is tested
    // first, since a row may look like something else.
    void Read(const std::string& line) {
        if (isInBoard) {
            if (!line.empty()) rows.push_back(line);
        } else if (line == "board") {
            isInBoard = true;
        } else if (line.size() > 2 && line.substr(1, 2) == " =") {
            // Only a single character before " =" makes a definition: "a = box 2" gives the letter
            // 'a' and the meaning " box 2". With two characters before it, the line ends up in
            // Set.
            Define(line[0], line.substr(3));
        } else if (line.starts_with("preset ")) {
            const auto [name, pieces] = ReadPreset(line.substr(7));
            const auto preset = std::make_shared<EmitChancePreset>();
            // Each piece has the same chance, 100. A piece that is named twice gets two entries.
            for (auto& piece : pieces) preset->Chances.push_back(std::make_shared<EmitChanceData>(100, piece));
            AddPreset(preset, name);
        } else if (line.starts_with("cycle ")) {
            const auto [name, pieces] = ReadPreset(line.substr(6));
            // Here the pieces go in without chances, in the order of the text.
            AddPreset(std::make_shared<EmitCyclicPreset>(pieces), name);
        } else if (!line.empty()) {
            LevelWords words(line);
            Set(words);
            words.CheckEnd();
        }
    }

    std::shared_ptr<LevelData> Finish() {
        const int width = rows.empty() ? 0 : static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
        // Without rows the width is 0 too, so testing the width also covers a board without
        // height.
        if (!width || width > BoardData::MaxSide || height > BoardData::MaxSide)
            throw std::runtime_error("There is no board of a size that can be played");
        game->BoardData = std::make_shared<BoardData>(width, height);
        for (int y = 0; y < height; ++y) {
            // The text starts with the top row, but y counts from the bottom: with 9 rows, y = 0
            // takes rows[8] and y = 8 takes rows[0].
            const std::string& row = rows[static_cast<std::size_t>(height - 1 - y)];
            if (static_cast<int>(row.size()) != width)
                throw std::runtime_error("The rows of the board differ in length");
            for (int x = 0; x < width; ++x) Put(row[static_cast<std::size_t>(x)], {x, y});
        }
        // What falls, and then the objectives, must be in the list of components before it is
        // moved into the board below.
        AddEmission();
        if (!objectives->ObjectivesToWin.empty() || !objectives->ObjectivesToLose.empty())
            components.push_back(objectives);
        // Waits until the end, because the "kind" line may come after the goals.
        CheckGoals();
        game->BoardData->BoardComponents = std::move(components);
        auto level = std::make_shared<LevelData>();
        level->GameData = game;
        return level;
    }

private:
    // Builds the meaning in a new square and stores it only when all parts are read. A second
    // definition of a letter therefore replaces the first and adds nothing to it.
    void Define(char letter, const std::string& meaning) {
        Square square;
        for (const std::string& part : Base::Split(meaning, ",")) {
            LevelWords words(part);
            square.Add(words, elements);
            words.CheckEnd();
        }
        squares[letter] = std::move(square);
    }

    /// Reads the name and the pieces of a preset, such as "prizes = bomb, rocket upright, red".
    std::pair<std::string, Records> ReadPreset(const std::string& meaning) const {
        const auto sides = Base::Split(meaning, " = ");
        // The spaces around the sign are required: "prizes=bomb" isn't split and ends here with
        // one side.
        if (sides.size() != 2) throw std::runtime_error("A preset has a name, \" = \" and pieces");
        Records pieces;
        for (const std::string& part : Base::Split(sides[1], ",")) {
            LevelWords words(part);
            pieces.push_back(MakePiece(words));
            words.CheckEnd();
        }
        return {sides[0], pieces};
    }

    void AddPreset(const std::shared_ptr<IEmitPreset>& preset, const std::string& name) {
        preset->Id = name;
        preset->Visible = true;
        emission->Presets.push_back(preset);
    }

    /// Reads an element, or a colour, which stands for a chip of that colour.
    std::shared_ptr<ICellObjectData> MakePiece(LevelWords& words) const {
        // Names of elements are tried first, so a colour is reached only if no element has that
        // name.
        const std::string& word = words.Next();
        if (auto element = elements.Make(word, words)) return element;
        const auto color = Base::ValueOf<ColorEnum>(word);
        if (!color) throw std::runtime_error("There is no \"" + word + "\"");
        return std::make_shared<ChipCellObjectData>(Color(*color));
    }

    /// Reads a limit, such as "12 3 coin": 12 in the whole level, and 3 at once.
    std::shared_ptr<NObjectsEmitLimit> ReadLimit(LevelWords& words) const {
        // The second number is optional: "12 3 coin" gives 12 and 3, while "12 coin" gives 12 for
        // both.
        const int inLevel = words.Number(), atOnce = words.HasNumber() ? words.Number() : inLevel;
        // The copy tries the name as a goal. If that finds nothing, `words` still stands before
        // the name and MakePiece can read it; otherwise the copy's position is taken over.
        LevelWords lookahead = words;
        Records pieces = elements.Goal(lookahead.Next()); // whatever their health
        if (pieces.empty())
            pieces = {MakePiece(words)};
        else
            words = std::move(lookahead);
        return std::make_shared<NObjectsEmitLimit>(GroupOf(std::move(pieces)), inLevel, atOnce);
    }

    // Reads one setting and leaves any further words to the caller's CheckEnd. Goals, limits,
    // falling elements and guide steps add up when their lines are repeated.
    void Set(LevelWords& words) {
        const std::string& keyword = words.Next();
        if (keyword == "colors") {
            while (!words.AtEnd()) AddColor(words.Color());
        } else if (keyword == "falls") {
            const int chance = words.Number();
            // Kept apart from the colours, so that AddEmission can tell whether the level named
            // colours itself.
            falling.push_back(std::make_shared<EmitChanceData>(chance, MakePiece(words)));
        } else if (keyword == "limit") {
            emission->Limits.push_back(ReadLimit(words));
        } else if (keyword == "moves") {
            const int moves = words.Number();
            if (moves < 1) throw std::runtime_error("A level has at least one move");
            // The limit of moves is an objective for losing: with "moves 20" it is reached when 20
            // tokens of user actions are collected.
            objectives->ObjectivesToLose.push_back(std::make_shared<CollectNCellObjectsObjectiveData>(
                moves, GroupOf({std::make_shared<UserActionTokenCellObjectData>()})));
        } else if (keyword == "goal") {
            objectives->ObjectivesToWin.push_back(ReadGoal(words));
        } else if (keyword == "guide") {
            if (!guide) {
                // Only the first step creates the component. The list shares the pointer, so later
                // steps reach the same guide.
                guide = std::make_shared<GuideBoardComponentData>();
                components.push_back(guide);
            }
            guide->StepDatas.push_back(ReadGuideStep(words));
        } else if (keyword == "birds") {
            components.push_back(std::make_shared<BirdArtifactBoardComponentData>(words.Number()));
        } else if (keyword == "bees") {
            components.push_back(std::make_shared<BeeHiveBoardComponentData>(words.Number()));
        } else if (keyword == "difficulty") {
            Settings().Difficulty = words.OneOf<DifficultyType>({{"hard", DifficultyType::Hard},
                                                                 {"superhard", DifficultyType::SuperHard},
                                                                 {"endcontent", DifficultyType::EndContent}});
        } else if (keyword == "easier") {
            // "easier 20 after 2"
            Settings().SimplifyFactor = words.Number();
            words.OneOf<bool>({{"after", true}}); // throws if another word follows
            Settings().NumberLoseForSimplify = words.Number();
        } else if (keyword == "kind") {
            Settings().Type = words.OneOf<LevelType>({{"bonus", LevelType::Bonus}, {"bank", LevelType::Bank}});
        } else if (keyword == "seeds") {
            // The listed seeds take the place of generated ones. A second "seeds" line continues
            // the list.
            game->GenerateSeed = false;
            while (!words.AtEnd()) game->SeedsList.push_back(words.Number());
        } else {
            throw std::runtime_error("There is no \"" + keyword + "\"");
        }
    }

    /// Throws if a bonus level has a goal with a number or "all", or another level has a goal with neither. Such a
    /// bonus level could be lost, and would pay nothing.
    void CheckGoals() const {
        const bool isBonus = settings && settings->Type == LevelType::Bonus;
        // The two sides must agree for each goal: a bonus level takes only goals of the bonus
        // type, and another level takes none of them.
        for (auto& goal : objectives->ObjectivesToWin)
            if (isBonus != (dynamic_cast<const BonusLevelObjectiveData*>(goal.get()) != nullptr))
                throw std::runtime_error(isBonus ? "The goal of a bonus level has no number"
                                                 : "The goal has no number");
    }

    /// Stores what falls from above. A level that says nothing about it uses the default of the rules.
    void AddEmission() {
        const bool hasColors = !emission->DefaultPreset->Chances.empty();
        // Without a component the level keeps the default. One line about presets, limits or
        // falling elements is enough to need it, and then its default preset needs chips too,
        // hence the five colours below.
        if (!hasColors && emission->Presets.empty() && emission->Limits.empty() && falling.empty()) return;
        if (!hasColors)
            for (const ColorEnum color :
                 {ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue, ColorEnum::Violet})
                AddColor(color);
        // The falling elements go behind the colours. With "falls 5 coin" and no "colors" line,
        // the preset has five entries of 100 and one of 5.
        auto& chances = emission->DefaultPreset->Chances;
        chances.insert(chances.end(), falling.begin(), falling.end());
        components.push_back(emission);
    }

    // Each colour has a chance of 100, which is the measure for the number in a "falls" line.
    void AddColor(Color color) {
        emission->DefaultPreset->Chances.push_back(
            std::make_shared<EmitChanceData>(100, std::make_shared<ChipCellObjectData>(color)));
    }

    /// Returns the settings of the level. The first call adds them to the level.
    LevelSettingsBoardComponentData& Settings() {
        if (!settings) {
            // Starts from the defaults of the feature, so a level changes only the values that it
            // names. The cast relies on DefaultData returning this very type.
            const auto defaults = LevelSettingsBoardComponentFeature().DefaultData();
            settings = std::static_pointer_cast<LevelSettingsBoardComponentData>(defaults);
            components.push_back(settings);
        }
        return *settings;
    }

    /// Reads a goal: "7 box" (so many), "all box" (until none is left) or "box" (as many as possible, for bonus
    /// levels).
    std::shared_ptr<ILevelObjectiveData> ReadGoal(LevelWords& words) const {
        if (words.HasNumber()) {
            const int count = words.Number();
            return std::make_shared<CollectNCellObjectsObjectiveData>(count, GroupOf(GoalOf(words)));
        }
        // The copy looks at the next word without using it up. If it isn't "all", it belongs to
        // the name and GoalOf must still find it in `words`.
        LevelWords lookahead = words;
        if (lookahead.Next() != "all") return std::make_shared<BonusLevelObjectiveData>(GroupOf(GoalOf(words)), false);
        words = std::move(lookahead);
        return std::make_shared<CollectAllCellObjectsObjectiveData>(GroupOf(GoalOf(words)));
    }

    /// Reads the name of an element, or a colour, which stands for the chips of that colour.
    Records GoalOf(LevelWords& words) const {
        // The copy still stands before the name, so the same word can be read again as a colour.
        // `words` has passed that one word in both cases.
        LevelWords copy = words;
        Records goal = elements.Goal(words.Next());
        return goal.empty() ? Records{std::make_shared<ChipCellObjectData>(copy.Color())} : goal;
    }

    // Fills one cell of the board, which must exist already. A letter without a definition is
    // noticed only here, so an unused one does no harm.
    void Put(char letter, CellPosition position) {
        const auto square = squares.find(letter);
        if (square == squares.end())
            throw std::runtime_error(std::string("The board has a '") + letter + "' without meaning");
        game->BoardData->GetCellDataAt(position.X, position.Y) = square->second.Cell;
        for (const BorderDirection side : square->second.Walls) {
            // Borders have positions of their own, which follow from the cell and its side.
            const auto [x, y] = BorderPosition::Of(position, side);
            game->BoardData->GetBorderDataAt(x, y).Objects.push_back(std::make_shared<WallBorderObjectData>());
        }
    }

    const ElementWords elements;
    const std::shared_ptr<GameData> game = std::make_shared<GameData>();
    // Joins the components in Finish, and only if it has an objective.
    const std::shared_ptr<LevelObjectivesBoardComponentData> objectives =
        std::make_shared<LevelObjectivesBoardComponentData>();
    std::shared_ptr<LevelSettingsBoardComponentData> settings; // null = the default of the rules
    std::shared_ptr<GuideBoardComponentData> guide;            // null = the level has no guide
    // Joins the components in AddEmission, and only if the level says something about what falls.
    const std::shared_ptr<GlobalEmitConfigureBoardComponentData> emission =
        std::make_shared<GlobalEmitConfigureBoardComponentData>();
    std::vector<std::shared_ptr<EmitChanceData>> falling; // elements that fall along with the chips
    std::map<char, Square> squares;
    std::vector<std::shared_ptr<IBoardComponentData>> components;
    std::vector<std::string> rows; // from the top
    bool isInBoard = false;
};

} // namespace

std::shared_ptr<LevelData> ReadLevelText(std::string_view text) {
    LevelReader reader;
    int number = 0;
    for (const std::string& line : Base::Split(text, "\n")) {
        ++number;
        try {
            // Without "//" find returns npos, and substr then keeps the whole line. Trimming comes
            // after the cut, so spaces before a comment vanish too.
            reader.Read(Base::Trim(line.substr(0, line.find("//"))));
        } catch (const std::exception& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    return reader.Finish();
}

} // namespace Puzzle::Match3
