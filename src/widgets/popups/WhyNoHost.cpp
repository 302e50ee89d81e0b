/*
 * Turns the certificate fault that the network reports for the asset server's address into the key
 * of a text, and hands back the caller's own key when there is no fault.
 */
#include "widgets/popups/WhyNoHost.h"

#include "player/GameContext.h"
#include "services/Context.h"
#include "widgets/Context.h"

namespace widgets {

const char* WhyNoHost(const char* usual) {
    const services::Context& online = Context().online;
    switch (online.network.CertificateFaultOf(online.settings.assetServerUrl)) {
        case services::CertificateFault::none: return usual;
        case services::CertificateFault::untrusted: return "CertificateUntrusted";
        case services::CertificateFault::expired: return "CertificateExpired";
        case services::CertificateFault::notYetValid: return "CertificateNotYetValid";
        case services::CertificateFault::otherName: return "CertificateOtherName";
    }
    // A value that no case above names also ends with the usual text.
    return usual;
}

}  // namespace widgets
