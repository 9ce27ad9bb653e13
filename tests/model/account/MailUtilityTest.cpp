/*
 * Checks which mails still count as valid, by expiry date and by redeemable code, against a
 * stopped clock.
 */
#include "model/account/MailUtility.h"
#include "model/account/MailBox.h"
#include "tests/Test.h"

TEST(MailUtility, ShowsWhatCanStillBeClaimed) {
    Clock::Stop(1e9);
    // Zero or less never expires, and a mail is still valid at its very last second.
    // RedeemableValid matters only when there is a code.
    struct {
        double expires;
        const char* code;
        bool codeIsValid, isValid;
    } table[] = {
        {0, "", false, true},        {-1, "", false, true},   {1e9, "", false, true},
        {1e9 - 1, "", false, false}, {0, "gift", true, true}, {0, "gift", false, false},
    };
    for (auto& row : table) {
        MailMessage mail;
        mail.ExpirationDate = row.expires;
        mail.RedeemableLootId = row.code;
        mail.RedeemableValid = row.codeIsValid;
        EXPECT_EQ(MailUtility::IsValid(mail), row.isValid) << row.expires << row.code;
    }
}
