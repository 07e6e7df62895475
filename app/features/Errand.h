#pragma once

namespace Dodi {

/// What a feature wants of the player when he comes home.
enum class Errand {
    Any,
    Result,     // something has ended: he hears of it first, and however much else there is
    Invitation, // he may do without it. One that still stands when it has had its turn was refused: it comes once a
                // day, and a week later after three refusals
};

/// For features that show something then, and not only this or that.
class IErrandHandler {
public:
    virtual Errand GetErrand() const = 0;

protected:
    ~IErrandHandler() = default;
};

} // namespace Dodi
