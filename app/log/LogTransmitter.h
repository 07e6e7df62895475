#pragma once

#include "base/Signal.h"

#include <string>
#include <vector>

namespace Engine {
enum class LogKind;
}

namespace Dodi {

/// Writes the log to a file on the device, one for each run. Messages are written from the first call of
/// `App().The<LogTransmitter>()` on, which happens at the latest when the player first leaves the game for another
/// application.
class LogTransmitter {
public:
    LogTransmitter();
    LogTransmitter(const LogTransmitter&) = delete;
    ~LogTransmitter() { Flush(); }

    /// Writes the newest lines to the file. Otherwise they stay in memory until there are enough of them, or until an
    /// exception is logged.
    void Flush();

    static std::string GetDirectoryPath();
    /// Returns the names of all log files, the newest first.
    static std::vector<std::string> GetAllLogNames();
    /// Returns an empty text if there is no such file.
    static std::string LoadLog(const std::string& logFileName);
    /// Deletes all log files except the four newest.
    static void RemoveOldLogFiles();

private:
    void Write(Engine::LogKind kind, const std::string& text, const std::string& context);

    const std::string path;
    std::string buffer;
    Base::Connection listening, quitting;
};

} // namespace Dodi
