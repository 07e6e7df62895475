#include "match3/rules/composition/LevelText.h"

#include "base/Text.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/movement/Wall.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"

#include <map>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

using Words = std::vector<std::string>;

Words WordsOf(const std::string& text) {
    Words words = Base::Split(text, " ");
    std::erase(words, "");
    return words;
}

const std::string& WordOf(const Words& words, std::size_t index) {
    return index < words.size() ? words[index] : throw std::runtime_error("There is a word missing");
}

int NumberOf(const std::string& word) {
    const auto number = Base::ParseNumber<std::int32_t>(word);
    return number ? *number : throw std::runtime_error("\"" + word + "\" is no number");
}

template <class T>
T OneOf(const std::string& word, std::initializer_list<std::pair<std::string_view, T>> meanings) {
    for (auto& [name, meaning] : meanings)
        if (name == word) return meaning;
    throw std::runtime_error("\"" + word + "\" means nothing here");
}

Color ColorNamed(const std::string& word) {
    const auto color = Base::ValueOf<ColorEnum>(word);
    return color ? Color(*color) : throw std::runtime_error("\"" + word + "\" is no colour");
}

/// What a letter of the board stands for.
struct Square {
    CellData Cell;
    std::vector<BorderDirection> Walls;

    void Add(const Words& words) {
        const std::string& what = WordOf(words, 0);
        const auto object = [&](auto data) { Cell.Objects.push_back(std::move(data)); };
        if (what == "chip") {
            if (words.size() > 1) object(std::make_shared<ChipCellObjectData>(ColorNamed(words[1])));
        } else if (what == "hole") {
            Cell.IsActive = false;
        } else if (what == "spawner") {
            object(std::make_shared<SpawnerCellObjectData>());
        } else if (what == "bank") {
            Cell.Components.push_back(std::make_shared<CellTypeCellComponentData>(CellType::Bank));
        } else if (what == "flow") {
            auto flow = std::make_shared<GravityFlowCellComponentData>();
            flow->Direction = OneOf<Direction>(WordOf(words, 1), {{"up", Direction::Up},
                                                                  {"right", Direction::Right},
                                                                  {"down", Direction::Bottom},
                                                                  {"left", Direction::Left},
                                                                  {"nowhere", Direction::None}});
            Cell.Components.push_back(flow);
        } else if (what == "portal") {
            const auto type =
                OneOf<PortalType>(WordOf(words, 1), {{"in", PortalType::Entrance}, {"out", PortalType::Exit}});
            const int pair = 2 * NumberOf(WordOf(words, 2)), end = type == PortalType::Exit;
            object(std::make_shared<PortalCellObjectData>(type, pair + end, pair + 1 - end));
        } else {
            Walls.push_back(what == "wall"
                                ? OneOf<BorderDirection>(WordOf(words, 1), {{"up", BorderDirection::Up},
                                                                            {"right", BorderDirection::Right},
                                                                            {"down", BorderDirection::Down},
                                                                            {"left", BorderDirection::Left}})
                                : throw std::runtime_error("There is no \"" + what + "\""));
        }
    }
};

class LevelReader {
public:
    LevelReader() {
        Define('.', "chip");
        Define('#', "hole");
        Define('*', "chip, spawner");
    }

    void Read(const std::string& line) {
        if (isInBoard) {
            if (!line.empty()) rows.push_back(line);
        } else if (line == "board") {
            isInBoard = true;
        } else if (line.size() > 2 && line.substr(1, 2) == " =") {
            Define(line[0], line.substr(3));
        } else if (!line.empty()) {
            Set(WordsOf(line));
        }
    }

    std::shared_ptr<LevelData> Finish() {
        const int width = rows.empty() ? 0 : static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
        if (!width || width > BoardData::MaxSide || height > BoardData::MaxSide)
            throw std::runtime_error("There is no board of a size that can be played");
        game->BoardData = std::make_shared<BoardData>(width, height);
        for (int y = 0; y < height; ++y) {
            const std::string& row = rows[static_cast<std::size_t>(height - 1 - y)];
            if (static_cast<int>(row.size()) != width)
                throw std::runtime_error("The rows of the board differ in length");
            for (int x = 0; x < width; ++x) Put(row[static_cast<std::size_t>(x)], {x, y});
        }
        if (!objectives->ObjectivesToWin.empty() || !objectives->ObjectivesToLose.empty())
            components.push_back(objectives);
        game->BoardData->BoardComponents = std::move(components);
        auto level = std::make_shared<LevelData>();
        level->GameData = game;
        return level;
    }

private:
    void Define(char letter, const std::string& meaning) {
        Square square;
        for (const std::string& part : Base::Split(meaning, ",")) square.Add(WordsOf(part));
        squares[letter] = std::move(square);
    }

    void Set(const Words& words) {
        const std::string& what = words[0];
        if (what == "colors") {
            auto emission = std::make_shared<GlobalEmitConfigureBoardComponentData>();
            for (std::size_t i = 1; i < words.size(); ++i)
                emission->DefaultPreset->Chances.push_back(
                    std::make_shared<EmitChanceData>(100, std::make_shared<ChipCellObjectData>(ColorNamed(words[i]))));
            components.push_back(emission);
        } else if (what == "moves") {
            objectives->ObjectivesToLose.push_back(std::make_shared<CollectNCellObjectsObjectiveData>(
                NumberOf(WordOf(words, 1)), GroupOf({std::make_shared<UserActionTokenCellObjectData>()})));
        } else if (what == "goal") {
            objectives->ObjectivesToWin.push_back(std::make_shared<CollectNCellObjectsObjectiveData>(
                NumberOf(WordOf(words, 1)),
                GroupOf({std::make_shared<ChipCellObjectData>(ColorNamed(WordOf(words, 2)))})));
        } else if (what == "seeds") {
            game->GenerateSeed = false;
            for (std::size_t i = 1; i < words.size(); ++i) game->SeedsList.push_back(NumberOf(words[i]));
        } else {
            throw std::runtime_error("There is no \"" + what + "\"");
        }
    }

    void Put(char letter, CellPosition position) {
        const auto square = squares.find(letter);
        if (square == squares.end())
            throw std::runtime_error(std::string("The board has a '") + letter + "' without meaning");
        game->BoardData->GetCellDataAt(position.X, position.Y) = square->second.Cell;
        for (const BorderDirection side : square->second.Walls) {
            const auto [x, y] = BorderPosition::Of(position, side);
            game->BoardData->GetBorderDataAt(x, y).Objects.push_back(std::make_shared<WallBorderObjectData>());
        }
    }

    const std::shared_ptr<GameData> game = std::make_shared<GameData>();
    const std::shared_ptr<LevelObjectivesBoardComponentData> objectives =
        std::make_shared<LevelObjectivesBoardComponentData>();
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
            if (!line.starts_with("//")) reader.Read(Base::Trim(line));
        } catch (const std::exception& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    return reader.Finish();
}

} // namespace Puzzle::Match3
