/*
 * Collects log entries in a memory buffer and appends them to one file per run, named after the
 * local time of construction. The constructor deletes old files, then subscribes to the log. Each
 * entry passes through Write(), which calls Flush() when the buffer is full or an exception
 * arrives. Quitting ends the subscription before its own flush.
 */
#include "app/log/LogTransmitter.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "engine/time/Clock.h"

#include <utility>

namespace Dodi {

using Engine::App;
using Engine::LogKind;
namespace Files = Engine::Files;

namespace {

constexpr std::size_t BufferSize = 16384; // bytes
constexpr std::size_t KeptFiles = 4;

const char* NameOf(LogKind kind) {
    switch (kind) {
    case LogKind::Message: return "Log";
    case LogKind::Warning: return "Warning";
    case LogKind::Error: return "Error";
    case LogKind::Exception: break;
    }
    return "Exception";
}

} // namespace

LogTransmitter::LogTransmitter()
    : path(GetDirectoryPath() + "/" + Base::Format("Log_{0:yyyy-MM-dd_HH-mm-ss}.txt", App().clock.LocalNow())) {
    // This run's file is not written yet, so up to four older ones stay beside it.
    RemoveOldLogFiles();
    listening = Engine::Log::Written().Subscribe(
        [this](LogKind kind, const std::string& text, const std::string& context) { Write(kind, text, context); });
    quitting = App().Quitting.Subscribe([this] {
        listening = {};
        Flush();
    });
}

void LogTransmitter::Write(LogKind kind, const std::string& text, const std::string& context) {
    std::string entry = Base::Format("[{0}][{1:HH:mm:ss}] ", NameOf(kind), App().clock.LocalNow()) + text;
    if (kind == LogKind::Error || kind == LogKind::Exception) entry += ":\nStack:\n" + context;
    entry += '\n';
    // With 16000 bytes held and an entry of 500, the 16000 go out first and the 500 stay in
    // memory.
    if (buffer.size() + entry.size() > BufferSize) Flush();
    buffer += entry;
    // After the check above, the size exceeds the limit here only if a single entry is larger than
    // the whole buffer.
    if (kind == LogKind::Exception || buffer.size() > BufferSize) Flush();
}

void LogTransmitter::Flush() {
    if (buffer.empty()) return;
    // The buffer is emptied before the append, so an entry logged meanwhile can't send the same
    // text twice.
    const std::string text = std::exchange(buffer, {}); // what cannot be written is lost
    Files::Append(path, text);
}

std::string LogTransmitter::GetDirectoryPath() { return App().settings.dataFolder + "/Logs"; }

std::vector<std::string> LogTransmitter::GetAllLogNames() {
    auto names = Files::List(GetDirectoryPath());
    // Relies on List() returning names in ascending order; the date in them runs from year to
    // second, so that is also their age.
    return {names.rbegin(), names.rend()};
}

std::string LogTransmitter::LoadLog(const std::string& logFileName) {
    const auto file = Files::Inside(GetDirectoryPath(), logFileName);
    return file ? Files::Read(*file).value_or("") : "";
}

void LogTransmitter::RemoveOldLogFiles() {
    const auto names = GetAllLogNames(); // the newest first
    for (std::size_t i = KeptFiles; i < names.size(); ++i) Files::Delete(GetDirectoryPath() + "/" + names[i]);
}

} // namespace Dodi
