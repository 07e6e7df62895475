#pragma once

namespace Engine {

class Device;

/// Gives the device the functions of a desktop: opening pages, reminders, the clipboard, battery and sensors.
void ConnectDesktop(Device& device);

} // namespace Engine
