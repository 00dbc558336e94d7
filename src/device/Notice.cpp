#include "device/Notice.h"

#ifdef __linux__
#include <gio/gio.h>
#endif

namespace tilvora {

bool showNotice([[maybe_unused]] const std::string& title, [[maybe_unused]] const std::string& text) {
#ifdef __linux__
    constexpr const char* SERVICE = "org.freedesktop.Notifications";
    constexpr int PATIENCE = 3000, AS_LONG_AS_USUAL = -1;  // milliseconds
    GDBusConnection* bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
    if (!bus) return false;
    g_dbus_connection_set_exit_on_close(bus, FALSE);
    gchar* words = g_markup_escape_text(text.c_str(), -1);
    GVariant* call =
        g_variant_new("(susssasa{sv}i)", "Tilvora", 0U, "", title.c_str(), words, nullptr, nullptr, AS_LONG_AS_USUAL);
    GVariant* reply = g_dbus_connection_call_sync(bus, SERVICE, "/org/freedesktop/Notifications", SERVICE, "Notify",
                                                  call, nullptr, G_DBUS_CALL_FLAGS_NONE, PATIENCE, nullptr, nullptr);
    g_free(words);
    if (reply) g_variant_unref(reply);
    g_object_unref(bus);
    return reply != nullptr;
#else
    return false;
#endif
}

}  // namespace tilvora
