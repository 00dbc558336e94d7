#pragma once

#include "logic/interface/StoreEvents.h"
#include "logic/store/CoinStore.h"

namespace tilvora {

// Stores and offers for pictures, and for the test of all words.
CoinStore fullStore();
CoinStore smallStore();

GeneralModelEvent::OfferUpdate mondayOffer();
GeneralModelEvent::OfferUpdate weekendOffer();
GeneralModelEvent::OfferUpdate happyHourOffer();
GeneralModelEvent::OfferUpdate firstConsolation();
GeneralModelEvent::OfferUpdate secondConsolation();
GeneralModelEvent::OfferUpdate holidayOffer();
GeneralModelEvent::OfferUpdate bundleOffer();
GeneralModelEvent::OfferUpdate betterOffer();

}  // namespace tilvora
