/*
 * Gathers facts about the device, its processor and its display when the service is initialized,
 * and logs them as a single event. Before that, the language code becomes an English name, and the
 * screen's diagonal is worked out from its size and density. The event goes through the injected
 * ZUV, which may hold it back until its service exists.
 */
#include <unicode/locid.h>

#include <cmath>

#include "Core/Basics/ZUV.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Display.h"

namespace Core {

/// Sends the device's hardware and system data to analytics, once per run.
class DeviceDataCollector final : public Object, public IInitializable {
    DESCRIBED(DeviceDataCollector)
    void Initialize() override;
    ZUV* _zuv = nullptr;
};
DESCRIBE(DeviceDataCollector) {
    is.A<IInitializable>();
    is.Marked(Service{});
    is.Injected<&DeviceDataCollector::_zuv>();
}

/// Returns the English name of a language, such as "German".
static std::string NameOfLanguage(const std::string& code) {
    icu::UnicodeString name;
    std::string text;
    // ICU fills `name` and returns a reference to it, then appends the UTF-8 form to `text`. A
    // language without a known name comes back as its code.
    return icu::Locale(code.c_str()).getDisplayLanguage(icu::Locale::getEnglish(), name).toUTF8String(text);
}

void DeviceDataCollector::Initialize() {
    DeviceFacts device = Current<DeviceFacts>();
    device.language = NameOfLanguage(device.language);
    const Display& display = Current<Display>();
    const ScreenFacts screen = display.Facts();
    const Vector2 size = display.WholeSize();
    // 1080 x 2400 at 400 dpi has a diagonal of about 2632 / 400 = 6.6 inches. A density of 0 gives
    // 0 instead of a division by zero.
    const float inches = screen.dpi > 0 ? std::hypot(size.x, size.y) / screen.dpi : 0;
    _zuv->LogEvent("user_environment", {{"os", device.system},
                                        {"model", device.model},
                                        {"name", device.model},  // the owner's name for it is private
                                        {"lang", device.language},
                                        {"cpu", ProcessorName()},
                                        {"system_memory", device.memory},
                                        {"texture_size", screen.maxTextureSize},
                                        {"resolution", fmt::format("{} x {} @ {}Hz", size.x, size.y, screen.frequency)},
                                        {"screen_size", ZUV::Float(inches)},
                                        {"screen_dpi", ZUV::Float(screen.dpi)},
                                        {"shader_level", 0},  // neither of these can be queried
                                        {"graphics_memory", 0}});
}

}  // namespace Core
