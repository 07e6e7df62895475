#pragma once

#include "base/Signal.h"

#include <string>
#include <vector>

namespace Engine {
enum class LogKind;
}

namespace Dodi {

/// Keeps what the program says in a file, one for each run, which stays on the device. `App().The<LogTransmitter>()`
/// listens from the moment when somebody first asks for it: the first time that the player turns to something else.
class LogTransmitter {
public:
    LogTransmitter();
    LogTransmitter(const LogTransmitter&) = delete;
    ~LogTransmitter() { Flush(); }

    /// Without this the newest lines are only in memory, unless something has gone wrong.
    void Flush();

    static std::string GetDirectoryPath();
    /// The newest one first.
    static std::vector<std::string> GetAllLogNames();
    /// Empty when there is no such file.
    static std::string LoadLog(const std::string& logFileName);
    /// All but the last few.
    static void RemoveOldLogFiles();

private:
    void Write(Engine::LogKind kind, const std::string& text, const std::string& place);

    const std::string path;
    std::string buffer;
    Base::Connection listening, quitting;
};

} // namespace Dodi
