namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Plays a whole part: what players do between notes and what an amplifier does to all of them belongs to it.</summary>
internal abstract class Instrument
{
    /// <summary>The lowest and highest note a player would have on it.</summary>
    public virtual (int Low, int High) Range => (24, 108);

    /// <summary>Chords are only root and fifth: distortion turns thirds into noise.</summary>
    public virtual bool PlaysFifths => false;

    /// <summary>It needs air between phrases.</summary>
    public virtual bool Breathes => false;

    public virtual void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        foreach (Note note in notes)
        {
            Sound(note, into, dice);
        }
    }

    protected virtual void Sound(Note note, Wave into, Dice dice) { }

    public static Instrument? Find(string name) => name switch
    {
        "guitar" => new PluckedString(PluckedString.Guitar),
        "cuk" => new PluckedString(PluckedString.Cuk),
        "cak" => new PluckedString(PluckedString.Cak),
        "bass" => new PluckedString(PluckedString.Bass),
        "pickbass" => new PluckedString(PluckedString.PickedBass),
        "egtr" => new ElectricGuitar(GuitarSound.Driven),
        "clean" => new ElectricGuitar(GuitarSound.Clean),
        "lead" => new ElectricGuitar(GuitarSound.Lead),
        "gender" => new Bronze(Bronze.Gender),
        "saron" => new Bronze(Bronze.Saron),
        "reyong" => new Bronze(Bronze.Reyong),
        "gong" => new Bronze(Bronze.Gong),
        "angklung" => new Angklung(),
        "suling" => new Suling(),
        "epiano" => new ElectricPiano(),
        "strings" => new StringSection(7, 12f, 2200f, 2600f, 0.09f, 0.22f),
        "pad" => new StringSection(5, 13f, 900f, 900f, 0.35f, 0.6f),
        "choir" => new Choir(),
        "organ" => new Organ(),
        _ => null,
    };
}
