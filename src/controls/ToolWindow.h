#pragma once

#include <QWidget>

class TabControl;

/// A child window of the main window. It keeps its size from one use to the next, closes on
/// Esc, and is deleted after it has closed, when no handler is under way any more. That can be
/// much later, and at the program's end never: files and locks are let go in Form_Unload.
class ToolWindow : public QWidget {
    Q_OBJECT
public:
    ~ToolWindow() override;

    /// Empty when the window shows no file.
    virtual QString FileName() const { return {}; }

    /// Whether the user sees the window, also while the main window is minimised.
    bool IsShown() const;
    /// Its frame's button and Esc only hide it.
    virtual bool HidesOnClose() const { return false; }
    /// Closes it for good. False when it stays.
    bool Unload();
    /// Asks what its closing would ask. False when it would stay.
    bool MayClose() { return m_unloaded || Form_QueryUnload(); }
    /// It has closed; a handler that has waited for something should end.
    bool IsUnloaded() const { return m_unloaded; }

    /// For F1. False when the window has no help of its own.
    virtual bool ShowHelp() { return false; }

    /// While the window works, the main window offers nothing but its Mission menu.
    void DisableAllFunctions(bool disabled);
    bool AllFunctionsDisabled() const { return m_functionsDisabled; }

protected:
    /// In twips, with the keys under which the settings keep the size; without keys they do not.
    struct Size {
        int LeastWidth = 0;
        int LeastHeight = 0;
        QString WidthKey{};
        QString HeightKey{};
        QString Section = QStringLiteral("Main Window");
    };
    explicit ToolWindow(Size size);

    /// Translates the built window, sizes it and hands it to the main window, still hidden. It
    /// opens no smaller than its least size where there is room; below that the pages of its
    /// tabs scroll, or the page given here, and its buttons stay in sight.
    void InitChildForm(QWidget *page = nullptr);
    /// Alt and a digit lead to these tabs.
    void AddTabKeys(TabControl *tabs);

    /// False keeps the window open.
    virtual bool Form_QueryUnload() { return true; }
    virtual void Form_Unload() { }

    void closeEvent(QCloseEvent *event) final;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void StoreSize();

    Size m_size;
    QSize m_openingSize;
    bool m_functionsDisabled = false;
    bool m_unloaded = false;
};
