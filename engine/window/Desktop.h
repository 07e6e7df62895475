#pragma once

namespace Engine {

class Device;

/// Lets the game ask the desktop that shows it for what a phone would do: pages, reminders, its battery.
void ConnectDesktop(Device& device);

} // namespace Engine
