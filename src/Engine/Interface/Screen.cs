namespace Corvane.Engine.Interface;

/// <summary>
/// Makes a branch of the interface a screen or dialog: while it is open the cursor is free, the player's character rests,
/// and the keys move the focus in it. Each of these can be off.
/// </summary>
public sealed class Screen : Component
{
    public bool FreesCursor { get; set; } = true;

    public bool SilencesPlayer { get; set; } = true;

    public bool TakesFocus { get; set; } = true;

    /// <summary>Whether directions move the focus in it. Otherwise they are left to the actions that go on.</summary>
    public bool TakesDirections { get; set; } = true;

    /// <summary>Whether it opens in the middle of something else: a press counts only when there was time to see what it is for.</summary>
    public bool OpensByItself { get; set; }

    /// <summary>Whether he opens it with the key that also presses what is on it: pressed once too often, that key presses nothing.</summary>
    public bool OpensInPassing { get; set; }

    /// <summary>Nobody has read it sooner, in seconds: an earlier press was meant for something else.</summary>
    public float LeastRead { get; set; }

    /// <summary>What has the focus when it opens; by default the first control.</summary>
    public Control? First { get; set; }

    /// <summary>What Esc and B press.</summary>
    public Control? Back { get; set; }

    /// <summary>Whether it only says something about the screen below it: whoever goes back leaves both.</summary>
    public bool IsRemark { get; set; }

    /// <summary>The player's actions that go on while it is open.</summary>
    public IReadOnlyList<string> LiveActions { get; set; } = [];

    /// <summary>Whether it counts now: its object is active, and its canvas is on.</summary>
    public bool IsOpen => IsActiveAndEnabled && Canvas is null or { Enabled: true };

    public Canvas? Canvas => Object.GetAbove<Canvas>(true);

    /// <summary>The control that had the focus last, since it opened.</summary>
    internal Control? Last { get; set; }

    internal long Opened { get; private set; }

    internal UserInterface? Interface { get; set; }

    internal bool IsUnseen => OpensByItself && Interface?.Actions is { } actions && !(IsRemark && actions.IsCalmSince(_shownAt)) && (Time.RealNow - _shownAt < LeastRead || (!actions.IsAnswerTo(_shownAt) && (actions.IsUnseen(_shownAt) || actions.IsHammeredSince(_openedAt))));

    /// <summary>Whether a key can't be meant for it yet, unless he has already chosen something on it.</summary>
    internal bool IsUnread => OpensInPassing && !HasChosen && Interface?.Actions.IsOneTooMany(_openedAt) == true;

    /// <summary>Whether a direction has been pressed on it.</summary>
    internal bool HasChosen { get; set; }

    private double _openedAt, _shownAt;

    /// <summary>What it shows is new again, like the next of several pages.</summary>
    public void Renew() => _shownAt = Time.RealNow;

    protected internal override void OnEnable()
    {
        Opened = Interface?.NextOpening() ?? 0;
        Last = null;
        HasChosen = false;
        Renew();
        _openedAt = _shownAt;
        Interface?.Open(this);
    }

    protected internal override void OnDisable() => Interface?.Close(this);
}
