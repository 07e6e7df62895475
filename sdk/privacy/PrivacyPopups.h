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

/// The texts of the two consent popups, which change with the language.
class IPrivacyPopupContentTexts {
public:
    virtual ~IPrivacyPopupContentTexts() = default;

    Base::Signal<> OnSystemPopupsContentTextsChanged;

    virtual PopupContentTexts FirstSystemPopupContentTexts() const = 0;
    virtual PopupContentTexts SecondSystemPopupContentTexts() const = 0;
    std::optional<PopupContentTexts> OfType(SystemPopupType systemPopupType) const;
};

/// In English, for a game that has no texts of its own for them.
class DefaultPrivacyPopupContentTexts : public IPrivacyPopupContentTexts {
public:
    PopupContentTexts FirstSystemPopupContentTexts() const override;
    PopupContentTexts SecondSystemPopupContentTexts() const override;
};

/// Which consent popup a device shows: from a version of its system on, the one that asks for tracking.
class AbTestPopupData {
public:
    const std::string& AttPopupTargetIosVersion() const { return targetIosVersion; }
    /// Throws when the text is no version, and keeps what it had.
    void SetAttPopupTargetIosVersion(std::string text);

    bool IsShowAttPopup() const;
    bool IsShowGdprPopup() const { return !IsShowAttPopup(); }

    void Describe(Base::Fields& f) { f("AttPopupTargetIosVersion", targetIosVersion); }
    void Loaded();

private:
    static constexpr auto DefaultTargetIosVersion = "14.5";
    static constexpr auto DefaultCurrentIosVersion = "1.0"; // no device of this game has another

    std::string targetIosVersion = DefaultTargetIosVersion;
};

// Events, by way of the EventDispatcher.

/// The player has the data kept about them deleted.
struct PrivacyPersonalDataDeletingDetected {};
struct PrivacyFirstGdprPopupReadyToShow {};
/// He reads the terms, or has answered.
struct PrivacyPlayerIsAsked {
    bool isAsked;
};

} // namespace Modules::General
