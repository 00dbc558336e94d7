#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// What the packaged "Config.xml" says, and what holds where it says nothing. Seconds where nothing else is said.
struct Configuration {
    // The game channel.
    bool encryptMode = true;  // off only where the file says so: then no handshake, and messages in the clear
    bool compressionMode = false;
    bool serverDebug = false;               // messages carry the time of day
    bool loadUDDIonSchedualeTimer = false;  // a missing answer counts as a reconnect of the logic
    int32_t autoReconnectSec = 0;           // 0 or less: never by itself
    int32_t socketConnectionTimeout = 0;    // negative: the system's own
    int32_t originalEnvMAXconAttempts = 0;  // on one environment; negative: not counted
    /// Fingerprints of the routers' known keys. An empty list accepts any key, a missing one none.
    std::optional<std::vector<std::string>> routerKeys;

    // At the table.
    int32_t askStillInGameDelay = 0;  // 0 or less: never
    int32_t showLonelyPopupAfter = 30;
    std::vector<std::string> robotsGUIList;  // memberships of the robots, in order
    bool multipleDragging = false;
    bool playNowWithNavigate = false;  // a wish for another room leads home, where the player chooses it
    bool showAlerts = true;
    bool showTileEffects = true;

    // The community service.
    int32_t mandatoryDataProcessInterval = 0;
    int32_t mandatoryDataProcessRepeat = 0;
    int32_t userRoomProcessInterval = 9;
    int32_t userRoomProcessRepeat = 2;
    int32_t switchToREST = 0;  // polls without data: -1 goes on, 0 gives up, else once to the other address
    std::string restURL_1, restURL_2;
    std::string onErrorPageURL;
    std::string restServiceUser, restServicePassword;  // the account that every call shows
    std::string fixedRestURL;                          // where calls go as long as no other address is known
    std::string restFallbackKey;                       // the service's public key, when it does not answer for one
    std::string guestMailDomain;                       // guests are named DEVICE@domain
    std::string passwordSeparator, passwordSalt;       // make a guest's password from their name
    std::string messageLink, postLink;                 // take a "text" to share; "" where there is no such service
    std::string supportMail, storePage;                // where players write to, and where they rate the game
    std::string storeKey;                              // the public key that the platform's store signs purchases with
    std::string urlMonitorAddress;  // answers when there is an internet; "" switches the question off
    std::string productsVersion;    // of the stored product catalogue; "" fetches it each time

    // The social network and adverts.
    std::string socialPasswordPrefix, socialPasswordSuffix;  // around the password of a player who comes from there
    std::string socialPicturesURL;                           // where its players' pictures lie, by their ids
    std::string advertAccount;                               // the game's own, with the service that brings them

    // Where things are.
    std::string resourcesURL;         // the remote resources; the room catalogue lies below it
    std::string generalResourcesURL;  // "" is the packaged folder
    std::string uddiAllEnvPath;       // the server directory
    std::string env;                  // environment, when no start parameter names one
    std::string errorLogURL;          // host of the error log
    std::string analyticsURL;         // takes the hits of the property `analyticsId`
    std::string analyticsId;          // without an address each of the two goes to this device's log

    // Art and themes.
    std::string uiAssetsVersion;
    bool holidayPromotions = false;

    /// The other one of the pair of community addresses.
    const std::string& getOtherREST(const std::string& current) const;
};

/// Servers on this machine may stand at other ports than the file says: those from `port` on, unless it is 0.
Configuration readConfiguration(const Xml& xml, int port = 0);

}  // namespace tilvora
