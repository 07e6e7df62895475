#include "engine/window/Desktop.h"

#include "base/Guid.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"

#include <SDL.h>

#include <memory>
#include <spawn.h>
#include <sys/wait.h>
#include <utility>
#include <vector>

extern char** environ;

namespace Engine {

namespace {

/// Starts a program, whose name is the first word, and does not wait for its end. Returns 0 if it cannot be started.
pid_t Run(std::vector<std::string> words) {
    static std::vector<pid_t> running;
    std::erase_if(running, [](pid_t child) { return waitpid(child, nullptr, WNOHANG) != 0; }); // these have ended
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t child = 0;
    if (posix_spawnp(&child, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) return 0;
    running.push_back(child);
    return child;
}

/// Returns a command that shows a notification with the game's name and icon.
std::vector<std::string> Reminder(const std::string& title, const std::string& text) {
    return {"notify-send", "--app-name=Renovation", "--hint=string:desktop-entry:renovation", "--", title, text};
}

// Reminders for later are timers of the user's session, which go on without the game.
const std::string ReminderUnit = "renovation-reminder-";
pid_t stoppingTimers = 0; // process that stops all timers

void RemindLater(const std::string& time, const std::string& title, const std::string& text) {
    if (stoppingTimers) waitpid(std::exchange(stoppingTimers, 0), nullptr, 0); // it would stop the new timer, too
    const std::string name = ReminderUnit + Base::NewGuid();                   // timers of earlier runs may still exist
    std::vector<std::string> words = Reminder(title, text);
    words.insert(words.begin(), {"systemd-run", "--user", "--quiet", "--unit=" + name, "--on-calendar=" + time, "--"});
    if (!Run(std::move(words)))
        Log::Warning("The reminder '" + title + "' will not be shown: systemd-run cannot be started");
}

void ForgetReminders() { stoppingTimers = Run({"systemctl", "--user", "--quiet", "stop", ReminderUnit + "*.timer"}); }

Device::Battery Battery() {
    int percent = -1;
    const SDL_PowerState state = SDL_GetPowerInfo(nullptr, &percent);
    const char* const status = state == SDL_POWERSTATE_ON_BATTERY ? "Discharging"
                               : state == SDL_POWERSTATE_CHARGING ? "Charging"
                               : state == SDL_POWERSTATE_CHARGED  ? "Full"
                                                                  : "Unknown";
    return {percent < 0 ? -1 : static_cast<float>(percent) / 100, status};
}

/// Starts the sensor at the first call.
Base::Vector3 Acceleration() {
    static SDL_Sensor* const sensor = [] {
        SDL_Sensor* found = nullptr;
        if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return found;
        for (int i = 0; i < SDL_NumSensors() && !found; ++i)
            if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) found = SDL_SensorOpen(i);
        return found;
    }();
    float measured[3] = {};
    if (!sensor || SDL_SensorGetData(sensor, measured, 3) != 0) return {};
    return Base::Vector3(measured[0], measured[1], measured[2]) / SDL_STANDARD_GRAVITY;
}

} // namespace

void ConnectDesktop(Device& device) {
    device.openPage = [](const std::string& address) { return SDL_OpenURL(address.c_str()) == 0; };
    device.copyText = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
    device.pasteText = [] {
        const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
        return std::string(text ? text.get() : "");
    };
    device.scheduleNotification = RemindLater;
    device.cancelNotifications = ForgetReminders;
    device.acceleration = Acceleration;
    device.battery = Battery;
}

} // namespace Engine
