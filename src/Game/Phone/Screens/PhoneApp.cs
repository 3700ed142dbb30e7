using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.Phone.Screens;

/// <summary>An app of the phone: a list, and what is behind each of its lines.</summary>
public abstract class PhoneApp : Component
{
    public Rectangle? list;
    public AssetKey<Template> entryTemplate;

    /// <summary>Stands in place of an empty list.</summary>
    public Label? noteText;

    /// <summary>The list with its frame, and what covers it while one of its lines is open.</summary>
    public SceneObject? listPanel;
    public SceneObject? detailPanel;

    [Inject] private UserInterface _interface = null!;

    private readonly List<SceneObject> _entries = [];

    protected bool IsFocusSeen => _interface.IsFocusSeen;

    /// <summary>Shows the list as it is now.</summary>
    public void Refresh()
    {
        ShowDetail(false);
        _entries.ForEach(static entry => entry.Destroy());
        _entries.Clear();
        Fill();
        noteText?.Object.SetActive(_entries.Count == 0);
        if (_interface.IsFocusSeen && _entries is [var first, ..])
        {
            first.Get<Button>()?.Focus();
        }
    }

    /// <summary>From an open line back to the list. False if none is open.</summary>
    public virtual bool Back()
    {
        if (detailPanel is not { ActiveSelf: true })
        {
            return false;
        }

        Refresh();
        return true;
    }

    protected static void Write(SceneObject entry, string part, string text) => entry.Transform.Find(part)?.Object.Get<Label>()?.Text = text;

    protected static void Draw(SceneObject entry, string person, float bond)
    {
        if (entry.GetBelow<Portrait>(true) is { } portrait)
        {
            portrait.Person = person;
        }

        entry.GetBelow<Bar>(true)?.SetSilently(bond);
    }

    protected abstract void Fill();

    protected SceneObject? Add(Action? chosen)
    {
        if (list == null || Host.Assets.Get(entryTemplate) is not { } template)
        {
            return null;
        }

        SceneObject entry = World.Copy(template, list, active: true);
        if (chosen != null)
        {
            entry.Get<Button>()?.Clicked.Add(chosen);
        }

        _entries.Add(entry);
        return entry;
    }

    protected void ShowDetail(bool isShown)
    {
        listPanel?.SetActive(!isShown);
        detailPanel?.SetActive(isShown);
    }
}
