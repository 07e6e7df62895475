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

/// Link or campaign through which the game was installed.
struct InstallReferrer {
    bool isValid = false;
    std::string info, scheme, text;
};

/// Access to the phone's system: information about the installed game, and system messages. On a desktop and in tests,
/// the fields of this class are the phone's answers.
class FeskActivity {
public:
    static FeskActivity& Instance();

    /// Whether the store offers a newer version. The game does not use this: see InAppUpdateChecker.
    bool isNeedUpdate = false;
    /// Whether system libraries use their debug mode.
    bool isDebugEnabled = false;
    InstallReferrer referrer;
    /// True if the player is in a country where the law demands consent for using their data, or if the country is
    /// unknown.
    bool isLocationInEeaOrUnknown = true;
    /// Finds out isLocationInEeaOrUnknown. Phones do so by `publisherId`, the id of the game's ads. Calls
    /// `callback` once, after `maxSeconds` at the latest.
    void RequestIsEeaLocation(const std::string& publisherId, float maxSeconds,
                              std::function<void(bool)> callback) const;

    /// Shows a dialog with at most one button of each index, the positive one last.
    static void ShowPopup(std::string title, std::string message, bool isCancelable,
                          const std::vector<FeskAndroidButtonOnPopup>& buttons, bool isBoldAcceptButton);
    static void ShowToast(const std::string& text);
};

} // namespace Modules::General
