#pragma once

#include "base/Fields.h"
#include "base/Signal.h"

#include <optional>
#include <string>

namespace Modules::General {

enum class SystemPopupType { None, First, Second };

struct PopupContentTexts {
    std::string Header, Message, FirstButtonText, SecondButtonText;
};

/// Texts of the two consent dialogs, in the current language.
class IPrivacyPopupContentTexts {
public:
    virtual ~IPrivacyPopupContentTexts() = default;

    Base::Signal<> OnSystemPopupsContentTextsChanged;

    virtual PopupContentTexts FirstSystemPopupContentTexts() const = 0;
    virtual PopupContentTexts SecondSystemPopupContentTexts() const = 0;
    std::optional<PopupContentTexts> OfType(SystemPopupType systemPopupType) const;
};

/// English texts, for games without texts of their own.
class DefaultPrivacyPopupContentTexts : public IPrivacyPopupContentTexts {
public:
    PopupContentTexts FirstSystemPopupContentTexts() const override;
    PopupContentTexts SecondSystemPopupContentTexts() const override;
};

/// Decides by the version of the device's system which consent dialog is shown: the one of the system (ATT), or that of
/// the game (GDPR).
class AbTestPopupData {
public:
    const std::string& AttPopupTargetIosVersion() const { return targetIosVersion; }
    /// Throws if the text is no version, and keeps the current one.
    void SetAttPopupTargetIosVersion(std::string text);

    bool IsShowAttPopup() const;
    bool IsShowGdprPopup() const { return !IsShowAttPopup(); }

    void Describe(Base::Fields& f) { f("AttPopupTargetIosVersion", targetIosVersion); }
    void Loaded();

private:
    static constexpr auto DefaultTargetIosVersion = "14.5";
    static constexpr auto DefaultCurrentIosVersion = "1.0"; // for all devices of this game

    std::string targetIosVersion = DefaultTargetIosVersion;
};

// Events of the EventDispatcher:

/// The player has requested the deletion of their data.
struct PrivacyPersonalDataDeletingDetected {};
struct PrivacyFirstGdprPopupReadyToShow {};
/// A dialog waits for the player's answer, or has been closed.
struct PrivacyPlayerIsAsked {
    bool isAsked;
};

} // namespace Modules::General
