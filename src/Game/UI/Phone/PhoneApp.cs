using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Phone;

/// <summary>An app of the phone: a list, and beside the phone a sheet about the line on which one rests.</summary>
public abstract class PhoneApp : Component
{
    /// <summary>Whoever only passes a line on his way down doesn't want to read about it.</summary>
    private const double Rest = 0.2;

    public Rectangle? list;
    public AssetKey<Template> entryTemplate;

    /// <summary>Stands in place of an empty list.</summary>
    public Label? noteText;

    /// <summary>The sheet that opens beside the phone.</summary>
    public SceneObject? detailPanel;

    /// <summary>What the keys do.</summary>
    public Label? keysText;

    [Inject] private UserInterface _interface = null!;

    private readonly List<(SceneObject Object, Action? Show)> _entries = [];
    private readonly List<Control> _controls = [];
    private Control? _restsOn;
    private double _restsSince;
    private int _shown = -1;
    private string _foot = "";

    public bool HasSheet => detailPanel is { ActiveSelf: true };

    protected bool IsFocusSeen => _interface.IsFocusSeen;

    /// <summary>Says at the foot what the keys do now.</summary>
    protected void NameKeys(string foot)
    {
        if (foot != _foot)
        {
            keysText?.Bind(_foot = foot);
        }
    }

    protected bool HasFocus(Control? control) => control != null && _interface.IsFocusSeen && _interface.Focused == control;

    /// <summary>Whether the player has chosen the line himself. The first one opens because the app does.</summary>
    protected bool IsMeant { get; private set; }

    /// <summary>Shows the list as it is now.</summary>
    public void Refresh()
    {
        detailPanel?.SetActive(false);
        _shown = -1;
        _entries.ForEach(static entry => entry.Object.Destroy());
        _entries.Clear();
        Fill();
        list?.Object.GetAbove<ScrollList>()?.Position = 1f;
        noteText?.Object.SetActive(_entries.Count == 0);
        NameKeys(_entries.Exists(static entry => entry.Show != null) ? "KEYS_BACK" : "KEYS_READ");
        if (_interface.IsFocusSeen && _entries is [var first, ..])
        {
            first.Object.Get<Button>()?.Focus();
        }

        (_restsOn, _restsSince) = (_interface.Focused, Time.RealNow);
    }

    /// <summary>From the sheet back into the list. False where one is in the list already.</summary>
    public virtual bool Back()
    {
        if (detailPanel == null || !_interface.IsFocusSeen || _interface.Focused is not { } focused || !IsIn(focused.Transform, detailPanel.Transform) || _shown < 0)
        {
            return false;
        }

        _entries[_shown].Object.Get<Button>()?.Focus();
        return true;
    }

    private static bool IsIn(Transform? part, Transform whole)
    {
        while (part != null && part != whole)
        {
            part = part.Parent;
        }

        return part != null;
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

    protected override void OnDisable() => NameKeys("KEYS_BACK");

    protected override void OnFrame()
    {
        if (!_interface.IsFocusSeen)
        {
            return;
        }

        if (_interface.Focused != _restsOn)
        {
            (_restsOn, _restsSince) = (_interface.Focused, Time.RealNow);
            return;
        }

        if (Time.RealNow - _restsSince < Rest)
        {
            return;
        }

        for (int i = 0; i < _entries.Count; i++)
        {
            if (i != _shown && _entries[i].Show != null && _restsOn != null && _entries[i].Object == _restsOn.Object)
            {
                Show(i, _shown >= 0);
            }
        }
    }

    protected abstract void Fill();

    /// <param name="show">Fills the sheet about it; nothing where there is no more to say.</param>
    protected SceneObject? Add(Action? show)
    {
        if (list == null || Host.Assets.Get(entryTemplate) is not { } template)
        {
            return null;
        }

        int number = _entries.Count;
        SceneObject entry = World.Copy(template, list, active: true);
        if (show != null)
        {
            entry.Get<Button>()?.Clicked.Add(() =>
            {
                Show(number, true);
                EnterSheet();
            });
        }

        _entries.Add((entry, show));
        return entry;
    }

    private void Show(int entry, bool isMeant)
    {
        (_shown, IsMeant) = (entry, isMeant);
        for (int i = 0; i < _entries.Count; i++)
        {
            _entries[i].Object.Get<Button>()?.IsChosen = i == entry;
        }

        detailPanel?.SetActive(true);
        NameKeys(FindControl() != null ? "KEYS_BACK" : "KEYS_READ");
        _entries[entry].Show!();
    }

    /// <summary>With keys one goes on where there is something to press.</summary>
    protected virtual void EnterSheet()
    {
        if (_interface.IsFocusSeen)
        {
            FindControl()?.Focus();
        }
    }

    /// <summary>What there is to press on the sheet; often one only reads.</summary>
    private Control? FindControl()
    {
        _controls.Clear();
        detailPanel?.GetAllBelow(_controls);
        return _controls.Find(static control => control.CanFocus);
    }
}
