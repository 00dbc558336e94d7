/*
 * Reads the "MobileProduct" children of a list into records, in their order; the table leaves out
 * storePrice and storeId, which therefore stay empty until the platform store's answer is known.
 */
#include "framework/records/MobileProduct.h"

#include "base/Fields.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

constexpr Field<MobileProduct> FIELDS[] = {
    {"ID", &MobileProduct::id},
    {"Name", &MobileProduct::name},
    {"Amount", &MobileProduct::amount},
    {"OldAmount", &MobileProduct::oldAmount},
    {"Percentage", &MobileProduct::percentage},
};

}  // namespace

std::vector<MobileProduct> parseMobileProductList(const Xml& list) {
    std::vector<MobileProduct> products;
    for (const Xml& item : list.children("MobileProduct")) products.push_back(readFields(item, FIELDS));
    return products;
}

}  // namespace tilvora
