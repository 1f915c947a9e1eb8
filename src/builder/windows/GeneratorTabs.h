#pragma once

#include <QWidget>

class DomainBox;
class EngineList;
class KeywordBasket;
class QCheckBox;
class QLabel;
class QLineEdit;
class QVBoxLayout;
class TextBox;
struct PageMission;

// The tabs of the page builder. Each shows its share of a mission and puts it back.

/// For which site the page is, where it goes and who hears of it.
class GeneratorPageTab : public QWidget {
public:
    GeneratorPageTab();
    void Load(const PageMission &mission);
    void Save(PageMission &mission) const;

    DomainBox *const cboDomain;
    QLineEdit *const txtOutputDirectory;
    QLineEdit *const txtPageName;
    QLineEdit *const txtTemplate;

private:
    void AddFileGroup(QVBoxLayout *layout);
    void cmdSelectFolder_Click();
    void cmdSelectTemplate_Click();

    QCheckBox *chkAddToKeywordList;
    QCheckBox *chkAddToUploadManager;
};

class GeneratorEngineTab : public QWidget {
public:
    GeneratorEngineTab();
    void Load(const PageMission &mission);
    void Save(PageMission &mission) const;

    EngineList *const EngineList1;

private:
    void SetEngine(const QString &engine);

    QLabel *lblEngine;
    QString m_engine; ///< a mission may name one that the list does not show
};

class GeneratorKeywordsTab : public QWidget {
public:
    GeneratorKeywordsTab();
    void Load(const PageMission &mission);
    void Save(PageMission &mission) const;

    KeywordBasket *const KeywordBasket1;
};

/// The texts for the template.
class GeneratorContentTab : public QWidget {
public:
    GeneratorContentTab();
    void Load(const PageMission &mission);
    void Save(PageMission &mission) const;

private:
    QLineEdit *txtTitle;
    TextBox *txtDescription;
    TextBox *txtBodyText;
    QLineEdit *txtImageName;
};
