#pragma once

#include "delivery/DeliveryOptions.h"
#include "delivery/ReportMail.h"

#include <QWidget>

/// The options page "Upload/E-mail Reports" of a mission window, and the work that it stands
/// for. Whatever lets events run here needs the window to stay open meanwhile.
class DeliveryTab : public QWidget {
    Q_OBJECT
public:
    /// Whether the options allow a run. The first problem is told, or goes to the run log of an
    /// unattended run. Tidies the recipients.
    bool ValidateUploadEmailOptions(bool emailOnly = false);

    /// Runs the upload mission and returns when it has ended. False when it did not complete,
    /// which was told, or is switched off.
    bool uploadReports();
    /// Mails the reports unless that is switched off. Throws RunTimeError when they did not go out.
    void SendEmail();
    /// Ends a SendEmail that is under way with MailError::Aborted.
    void AbortEmail();

    /// Puts the focus where a failed mail is mended.
    void FocusEmailSettings();

signals:
    /// The mission is no longer as it was loaded: by the user, or by a new date and status.
    void Changed();
    /// A message is about to speak of this page: the window makes it the current one.
    void ShowRequested();
    /// "Send Now" begins or ends. Meanwhile the window hides its tabs' headers and lets nobody
    /// start or close the mission; this page stays enabled, it holds "Cancel".
    void SendingNow(bool sending);

protected:
    DeliveryTab();
};
