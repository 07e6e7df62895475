#include "game/CommandLine.h"

#include <charconv>
#include <stdexcept>
#include <string_view>

const char* const CommandLine::Help = R"(Options:
  --frames N              leave after N frames
  --save-frame N FILE.png save frame N as a picture; may be given several times
  --input FILE            let a hand do what the file says, line by line, for example:
                              wait 3
                              press LevelButton
                              strip window.png 4 40
                          engine/input/Hand.h lists all words; a developers' build knows those of
                          developer/GameWords.h, too
  --levels [LEVEL]        play the levels without the house around them, from test/0012 on if that is said
  --cheats                the same with what developers need: cheats, other levels, replays
  --merge                 the merge board without the house, with what developers need
  --editor                make levels, and try them
  --editor-folder FOLDER  the same, with the levels of this folder from now on; an address (https://…) in place of it
                          brings the newest ones from there
  --bot LEVEL N           let a bot play test/0012, or all of test, N times each, and report how it went and how
                          often a casual player and a beginner win
  --craft NAME            make something: a Vase, a Cat, a bouquet for Spring…; then the others follow
                          Tournament: with more to choose
  --stone TEMPLATE FILE   write the config of a stone for sculptors, of which the template has the pieces
  --offline               as if the device had no network
  --developer             the whole game with cheats in its levels, a clock that can be turned, and the log;
                          like the next one, only in a developers' build (./test makes build/check/game)
  --environment NAME      talk to the servers for Dev, Stage or Prod
  --size WxH              the size of the screen in pixels; 1125x2436 if not given, and 1920x1080 for --editor
  game://?open=pinata     come by a link, to what it opens
  --help                  show this

Without a display the game leaves after the last frame that was asked for, or when the hand has done all; every frame takes 1/60 s of the game's time,
and only saved frames are drawn.
)";

namespace {

template <class Number>
Number ToNumber(std::string_view text, std::string_view option) {
    Number number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < 1)
        throw std::invalid_argument(std::string(option) + ": '" + std::string(text) + "' is not a number above 0");
    return number;
}

} // namespace

CommandLine CommandLine::Parse(int count, char** arguments) {
    CommandLine line;
    bool isSized = false;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        const auto next = [&]() -> std::string {
            if (++i >= count) throw std::invalid_argument(std::string(option) + " needs more");
            return arguments[i];
        };
        const auto mayHaveNext = [&]() -> std::string {
            return i + 1 < count && arguments[i + 1][0] != '-' ? arguments[++i] : "";
        };
        if (option == "--help") {
            line.help = true;
        } else if (option == "--levels") {
            line.onlyLevels = true;
            line.firstLevel = mayHaveNext();
        } else if (option == "--cheats") {
            line.onlyLevels = line.cheats = true;
            line.firstLevel = mayHaveNext();
        } else if (option == "--merge") {
            line.onlyMerge = true;
        } else if (option == "--editor") {
            line.editor = true;
        } else if (option == "--editor-folder") {
            line.editor = true;
            line.levelsFolder = next();
        } else if (option == "--bot") {
            line.bot.level = next();
            line.bot.attempts = ToNumber<int>(next(), option);
        } else if (option == "--frames") {
            line.frames = ToNumber<std::int64_t>(next(), option);
        } else if (option == "--save-frame") {
            const auto frame = ToNumber<std::int64_t>(next(), option);
            line.savedFrames.push_back({frame, next()});
        } else if (option == "--input") {
            line.inputFile = next();
        } else if (option == "--offline") {
            line.offline = true;
        } else if (option == "--developer") {
            line.developer = true;
        } else if (option == "--environment") {
            line.environment = next();
        } else if (option == "--craft") {
            line.craft = next();
        } else if (option == "--stone") {
            line.stone.model = next();
            line.stone.config = next();
        } else if (option == "--size") {
            const std::string size = next();
            const auto x = size.find('x');
            if (x == size.npos) throw std::invalid_argument("--size reads like 1125x2436");
            isSized = true;
            line.width = ToNumber<int>(std::string_view(size).substr(0, x), option);
            line.height = ToNumber<int>(std::string_view(size).substr(x + 1), option);
            if (line.width > 8192 || line.height > 8192) throw std::invalid_argument("--size: at most 8192x8192");
        } else if (option.find("://") != option.npos) {
            line.link = option;
        } else {
            throw std::invalid_argument("There is no option " + std::string(option));
        }
    }
    if (line.editor && !isSized) line.width = 1920, line.height = 1080;
    return line;
}
