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

/// A player who follows written words, for whoever wants to look at the game:
///
///     press LevelButton        # as soon as a finger reaches it; after 5 s it is an error. "Music/Switch" where there
///                              # are several
///     press "Save as"          # of two words
///     type "my level"          # into the field that was pressed, in place of what stands there
///     tap 560 1800             # pixels from the upper left corner, as they are read off a picture
///     swipe 560 1800 300 1800
///     back                     # the key of the phone
///     wait 2                   # seconds
///     picture a.png
///     strip a.png 4 40         # every fourth frame, 40 of them, on one sheet
///     frame 30 down 560 1800   # in this frame at the earliest; then "move 300 1800" and "up"
///
/// Whoever has the game adds words of his own. The first error ends it.
class Hand {
public:
    /// What follows a word.
    using More = std::vector<std::string>;
    /// Answers with what went wrong, or with nothing.
    using Act = std::function<RoutineOf<std::string>(More more)>;

    Hand();
    Hand(const Hand&) = delete;

    /// A word, and how many others belong to it.
    void Add(const std::string& word, std::size_t count, Act act) { known[word] = {count, std::move(act)}; }
    /// `place` names the text in errors.
    void Follow(const std::string& text, const std::string& place);
    bool IsBusy() const { return following.IsRunning(); }
    const std::string& Error() const { return error; }

    // --- what fingers do, for others who play

    static Routine Tap(Base::Vector2 point); // also while the game is frozen
    static Routine Swipe(Base::Vector2 from, Base::Vector2 to);
    /// Where the player sees a point of the UI, if he does.
    static std::optional<Base::Vector2> PlaceOf(const SceneObject& object, Base::Vector2 point);
    /// The middle of a button.
    static std::optional<Base::Vector2> PlaceOf(const SceneObject& button);
    /// Whether a finger there would press it, and not something above it.
    static bool Reaches(const SceneObject& button, Base::Vector2 point);

private:
    struct Known {
        std::size_t count;
        Act act;
    };
    struct Step {
        std::string place, word;
        More more;
    };
    std::size_t CountOf(const std::string& word) const;
    Routine Do(std::vector<Step> steps);

    std::map<std::string, Known> known;
    std::string error;
    OwnRoutine following;
};

} // namespace Engine
