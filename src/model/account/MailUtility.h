#pragma once

struct MailMessage;

struct MailUtility {
    /// Is the mail still shown to the player?
    static bool IsValid(const MailMessage& mailMessage);
};
