#pragma once

#include "base/Function.h"

#include <string>
#include <vector>

namespace Modules::General {

struct FeskAndroidButtonOnPopup {
    enum class ButtonIndex { Positive, Negative, Neutral };

    std::string label;
    std::function<void()> clickCallback;
    ButtonIndex index = ButtonIndex::Positive;
};

/// From where the player came when the game was installed.
struct InstallReferrer {
    bool isValid = false;
    std::string info, scheme, text;
};

/// The game's place among the other things on the phone: what the phone tells of it, and what it shows above the game.
/// On a desktop, and for tests, the values here are what the phone would say.
class FeskActivity {
public:
    static FeskActivity& Instance();

    bool isNeedUpdate = false;
    /// Whether the phone's library is to work in its debug mode.
    bool isDebugEnabled = false;
    InstallReferrer referrer;
    /// Where the law wants players to be asked before their data are used. Also when the phone doesn't know.
    bool isLocationInEeaOrUnknown = true;
    /// The phone finds it out by the id under which the game has ads. It answers once, after so many seconds at most.
    void RequestIsEeaLocation(const std::string& publisherId, float maxSeconds, std::function<void(bool)> answer) const;

    /// At most one button for each index; the positive one stands last.
    static void ShowPopup(std::string title, std::string message, bool isCancelable,
                          const std::vector<FeskAndroidButtonOnPopup>& buttons, bool isBoldAcceptButton);
    static void ShowToast(const std::string& text);
};

} // namespace Modules::General
