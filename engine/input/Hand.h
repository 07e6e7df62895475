#pragma once

#include "base/Math.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

class SceneObject;

/// Plays the game by a script, so that developers can look at any part of it. Commands:
///
///     press LevelButton        # waits until a finger can press it, 5 seconds at most. Use "Music/Switch" if several
///                              # buttons have the same name
///     press "Save as"          # a name with a blank
///     type "my level"          # into the field that was pressed last, in place of its text
///     tap 560 1800             # pixels from the upper left corner, as in a picture
///     swipe 560 1800 300 1800
///     back                     # the back key of a phone
///     wait 2                   # seconds
///     picture a.png            # writes what is on the screen to a file
///     strip a.png 4 40         # writes 40 pictures, of every fourth frame, to one file
///     frame 30 down 560 1800   # waits for frame 30, then touches; "move 300 1800" and "up" end it
///
/// The owner can Add() commands. The first error ends the script.
class Hand {
public:
    using Arguments = std::vector<std::string>;
    /// Carries out a command. Returns what went wrong, or an empty text.
    using Act = std::function<RoutineOf<std::string>(Arguments arguments)>;

    Hand();
    Hand(const Hand&) = delete;

    /// Adds a command with this number of arguments.
    void Add(const std::string& command, std::size_t argumentCount, Act act) {
        commands[command] = {argumentCount, std::move(act)};
    }
    /// Starts a script. Errors begin with `scriptName`, for example the name of its file.
    void Follow(const std::string& script, const std::string& scriptName);
    bool IsBusy() const { return execution.IsRunning(); }
    /// Empty while nothing has failed.
    const std::string& Error() const { return error; }

    // --- touches, for other code that plays the game

    static Routine Tap(Base::Vector2 point); // works while the game is frozen, too
    static Routine Swipe(Base::Vector2 from, Base::Vector2 to);
    /// Returns the place on the screen of a point in the object's own space, or nothing if it is not on the screen or
    /// the object not on a canvas.
    static std::optional<Base::Vector2> PlaceOf(const SceneObject& object, Base::Vector2 point);
    /// Returns the place of a button's middle on the screen, or nothing if it is not on the screen.
    static std::optional<Base::Vector2> PlaceOf(const SceneObject& button);
    /// True if a touch at this point presses the button, and not something in front of it.
    static bool CanPress(const SceneObject& button, Base::Vector2 point);

private:
    struct Command {
        std::size_t argumentCount;
        Act act;
    };
    struct Step {
        std::string location, command;
        Arguments arguments;
    };
    std::size_t ArgumentCount(const std::string& command) const;
    Routine RunSteps(std::vector<Step> steps);

    std::map<std::string, Command> commands;
    std::string error;
    OwnRoutine execution; // of the script
};

} // namespace Engine
