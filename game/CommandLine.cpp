/*
 * Turns the arguments into a CommandLine in one pass from left to right. An option with values
 * takes them by moving the shared index i forward, so the loop goes on behind them. A repeated
 * option replaces its earlier value, except that saved frames add up. Wrong input ends the parse
 * with std::invalid_argument. The help text is written by hand beside the parser, so a new option
 * has to be added to both.
 */
#include "game/CommandLine.h"

#include <charconv>
#include <stdexcept>
#include <string_view>

const char* const CommandLine::Help = R"(Options:
  --frames N              quit after N frames
  --save-frame N FILE.png save frame N as a picture; can be given several times
  --input FILE            play the script in FILE, for example:
                              wait 3
                              press LevelButton
                              strip window.png 4 40
                          engine/input/Hand.h lists the commands, and developer/ScriptCommands.h those that
                          only developers' builds have
  --levels [LEVEL]        play only the levels, without the rest of the game; starts with LEVEL, e.g. test/0012
  --cheats [LEVEL]        like --levels, with cheats, a list of all levels, and replays
  --merge                 play only the merge board, with cheats
  --editor                open the level editor
  --editor-folder FOLDER  open the level editor with the levels in FOLDER, which it remembers. If FOLDER is an address
                          (https://…), the newest levels are downloaded from there first
  --bot LEVEL N           let a bot play a level (test/0012) or a whole chain (test) N times, without a window, and
                          print how often it wins, and how often a casual player and a beginner would
  --craft NAME            play only the crafts, starting with NAME, e.g. Vase, Cat or Spring (a bouquet).
                          Tournament is a vase with more choices
  --stone TEMPLATE FILE   write the config of a stone for sculpting to FILE, with the pieces of TEMPLATE
  --offline               run as if the device had no network
  --developer             play the whole game with cheats in its levels, the log, and a panel that can change the
                          clock; only in developers' builds, such as build/check/game, which ./test builds
  --environment NAME      use the servers for Dev, Stage or Prod; only in developers' builds
  --size WxH              screen size in pixels; default: 1125x2436, with --editor 1920x1080
  game://?open=pinata     start the game as if this link had been opened
  --help                  show this help

Without a display, the game quits after the last requested frame, or when the script of --input has ended. Each frame
then takes 1/60 s of game time, and only the saved frames are drawn.
)";

namespace {

// The conversion stops at the first character that does not belong to the number, so the end must
// be reached as well: "12a" is refused. So are an empty text, a value too large for Number, and
// anything below 1; "--frames 0" is an error, although 0 is the field's value without the option.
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
        // Takes the next argument even if it begins with '-'; only the end of the list is an
        // error. The option is a view of its own argument, so the message can still name it after
        // i has moved on.
        const auto next = [&]() -> std::string {
            if (++i >= count) throw std::invalid_argument(std::string(option) + " needs another argument");
            return arguments[i];
        };
        // For values that may be left out: an argument that begins with '-' is left for the loop.
        // "--levels --offline" gives an empty firstLevel and sets offline.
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
            // The number is taken in a statement of its own, before the path, because each call of
            // next moves i.
            const auto frame = ToNumber<std::int64_t>(next(), option);
            line.savedFrames.push_back({frame, next()});
        } else if (option == "--input") {
            line.script = next();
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
            // Kept as a string because the views below point into it. In 1125x2436 the x is at
            // index 4, which gives 1125 and 2436. In 10x20x30 the second part is 20x30 and is
            // refused as a number.
            const std::string size = next();
            const auto x = size.find('x');
            if (x == size.npos) throw std::invalid_argument("--size must look like 1125x2436");
            isSized = true;
            line.width = ToNumber<int>(std::string_view(size).substr(0, x), option);
            line.height = ToNumber<int>(std::string_view(size).substr(x + 1), option);
            if (line.width > 8192 || line.height > 8192) throw std::invalid_argument("--size: at most 8192x8192");
        } else if (option.find("://") != option.npos) {
            // An address that follows --editor-folder does not get here, because that option has
            // already taken it as its value.
            line.link = option;
        } else {
            throw std::invalid_argument("There is no option " + std::string(option));
        }
    }
    // Done after the loop so that the order of the options does not matter: "--size 800x600
    // --editor" keeps 800x600.
    if (line.editor && !isSized) {
        line.width = 1920;
        line.height = 1080;
    }
    return line;
}
