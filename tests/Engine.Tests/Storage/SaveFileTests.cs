/*
 * Checks how values become text and how save files keep them: by name, in an encrypted or a plain
 * mode, with backups, in the order of the calls, and through damage, a lost key file, a failing
 * disk or a killed process. Most tests save through the host of a TestGame; where a restart
 * matters, another Host opens the same folder. Files are also changed behind the engine's back, to
 * see that it reports them and leaves their content alone.
 */
using System.Diagnostics;
using Corvane.Engine.Storage;

namespace Corvane.Engine.Tests.Storage;

public class SaveFileTests
{
    private const string Slot = "slot" + SaveFiles.Ending;

    /// <summary>
    /// Its initial values differ from the defaults of their types where it matters, so a test can
    /// tell a field that was missing in the text from one that was read. Neither the NonSerialized
    /// field nor the property is written.
    /// </summary>
    private sealed class Diary
    {
        public string? owner = "nobody";
        public List<int> days = [];
        public float mood = 0.5f;
        public DayOfWeek today = DayOfWeek.Friday;
        [NonSerialized] public int pages = 3;

        public int Pages => pages;
    }

    [Fact]
    public void The_serialiser_writes_fields_in_order_and_forgives_what_changed()
    {
        using var game = new TestGame();
        var serializer = new Serializer(game.Host.Log);
        // NaN is written as 0 with one warning, and the enum as its number, Monday being 1.
        Assert.Equal("{\"owner\":\"Sari & \\\"co\\\"\",\"days\":[1],\"mood\":0,\"today\":1}",
            serializer.ToText(new Diary { owner = "Sari & \"co\"", days = [1], mood = float.NaN, today = DayOfWeek.Monday }));
        Assert.Single(game.Host.Log.Lines, line => line.Level == LogLevel.Warning);
        // An explicit null replaces the initial value, while days and today, which are missing,
        // keep theirs. The unknown member is passed over although it names a type.
        Diary read = serializer.FromText<Diary>("{\"owner\":null,\"unknown\":{\"$type\":\"System.IO.FileInfo\"},\"mood\":2}")!;
        Assert.Equal((null, 2f, DayOfWeek.Friday, 0, 3), (read.owner, read.mood, read.today, read.days.Count, read.pages));
        Assert.ThrowsAny<System.Text.Json.JsonException>(() => serializer.FromText<Diary>("{\"mood\":"));
    }

    [Fact]
    public void Values_keep_their_names_and_each_mode_refuses_the_other()
    {
        using var game = new TestGame();
        SaveFiles saves = game.Host.Saves;
        saves.Save(Slot, "diary", new Diary { owner = "Budi" });
        saves.Save(Slot, "gold", 12);
        Assert.Equal(("Budi", 12), (saves.Load<Diary>(Slot, "diary")!.owner, saves.Load<int>(Slot, "gold")));
        Assert.DoesNotContain("Budi", File.ReadAllText(saves.PathOf(Slot)));
        // The mode left out in the calls above is Encrypted, so asking for Plain must fail here,
        // and leaving it out must fail for the plain file below.
        Assert.Throws<SaveFileException>(() => saves.HasKey(Slot, "gold", SaveMode.Plain));
        Assert.Throws<SaveFileException>(() => saves.Load<int>(Slot, "silver"));

        saves.Save("plain.save", "gold", 7, SaveMode.Plain);
        Assert.Throws<SaveFileException>(() => saves.HasKey("plain.save", "gold"));
        // Reads the content in one mode and stores it in the other under the same name; the value
        // must come through the change.
        saves.SaveBytes("plain.save", saves.LoadBytes("plain.save", SaveMode.Plain), SaveMode.Encrypted);
        Assert.Equal(7, saves.Load<int>("plain.save", "gold"));
        saves.DeleteKey(Slot, "gold");
        Assert.False(saves.HasKey(Slot, "gold"));
    }

    public static TheoryData<string, Func<byte[], byte[]>> Damages => new()
    {
        { "one byte changed", bytes => { bytes[bytes.Length / 2] ^= 1; return bytes; } },
        { "one byte of the header changed", bytes => { bytes[9] ^= 1; return bytes; } },
        { "cut in half", bytes => bytes[..(bytes.Length / 2)] },
        { "emptied", _ => [] },
        { "of an unknown format", _ => "PNG"u8.ToArray() },
    };

    [Theory]
    [MemberData(nameof(Damages))]
    public void Damage_is_noticed_never_overwritten_and_the_backup_restores(string what, Func<byte[], byte[]> damage)
    {
        using var game = new TestGame();
        SaveFiles saves = game.Host.Saves;
        saves.Save(Slot, "gold", 1);
        saves.CreateBackup(Slot);
        saves.Save(Slot, "gold", 2);
        byte[] damaged = damage(File.ReadAllBytes(saves.PathOf(Slot)));
        File.WriteAllBytes(saves.PathOf(Slot), damaged);
        Assert.Throws<SaveFileException>(() => saves.HasKey(Slot, "gold"));
        // Saving one value keeps the others in the file, so it can't go ahead when they can't be
        // read. IsFaulted is looked at without waiting: the task must have ended when Save
        // returns.
        Assert.True(saves.Save(Slot, "gold", 3).IsFaulted, what);
        Assert.Equal(damaged, File.ReadAllBytes(saves.PathOf(Slot)));
        Assert.True(saves.RestoreBackup(Slot));
        // The backup was made between the two saves, so it holds 1 and not 2.
        Assert.Equal(1, saves.Load<int>(Slot, "gold"));
    }

    [Fact]
    public void Files_without_their_key_are_told_and_left_alone()
    {
        using var game = new TestGame();
        game.Host.Saves.Save(Slot, "gold", 1);
        string key = Path.Combine(game.Folder, "save.key");
        File.Move(key, key + ".away");
        using var next = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder, IsDeterministic = true });
        // The new host can't read the old file but still starts, and below it saves and loads a
        // file of its own.
        Assert.Contains("another save.key", Assert.Throws<SaveFileException>(() => next.Saves.Load<int>(Slot, "gold")).Message);
        Assert.Contains(next.Log.Lines, line => line.Text.Contains("save.key is missing") && line.Text.Contains(Slot));
        next.Saves.Save("other.save", "gold", 5);
        Assert.Equal(5, next.Saves.Load<int>("other.save", "gold"));
        // Overwrites a save.key that has been made in the meantime. The old file then opens again,
        // which shows that nobody touched it.
        File.Move(key + ".away", key, true);
        using var last = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder });
        Assert.Equal(1, last.Saves.Load<int>(Slot, "gold"));
    }

    [Fact]
    public void Writes_land_in_order_and_are_finished_before_the_game_quits()
    {
        using var game = new TestGame();
        using var host = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder });
        // A long list makes each write take a while, so that the calls below run ahead of the
        // disk.
        var diary = new Diary { days = [.. Enumerable.Range(0, 20_000)] };
        for (int i = 1; i <= 20; i++)
        {
            diary.mood = i;
            host.Saves.Save(Slot, "diary", diary);
        }

        // Save must have taken down the diary as it was at the call: the change made here may not
        // reach the file, where 20 from the last call is expected.
        diary.mood = -1f;
        host.Quit();
        // Quitting takes further frames while writes are under way, so the loop keeps the host
        // running until it has quit, for a minute at most.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            host.Frame(0.01);
            return host.HasQuit;
        }, 60_000));
        Assert.Equal(20f, game.Host.Saves.Load<Diary>(Slot, "diary")!.mood);
    }

    [Fact]
    public void A_disk_that_refuses_costs_nothing_stored()
    {
        using var game = new TestGame();
        game.Host.Saves.Save(Slot, "gold", 1);

        // The side file can't be made where a folder of its name stands.
        Directory.CreateDirectory(game.Host.Saves.PathOf(Slot) + ".writing");
        // New content goes into the side file first, so a failure there leaves the stored file
        // untouched.
        Assert.True(game.Host.Saves.Save(Slot, "gold", 2).IsFaulted);
        Assert.Equal(1, game.Host.Saves.Load<int>(Slot, "gold"));
        Assert.Contains("stays as it was", Assert.Single(game.Errors));
    }

    [Fact]
    public void A_game_killed_while_saving_keeps_its_last_or_last_but_one_state()
    {
        using var game = new TestGame();
        for (int kill = 0; kill < 10; kill++)
        {
            using Process process = SavingProcess.Start(game.Folder);
            int written = 0;
            var watch = Stopwatch.StartNew();
            // Waits for at least one finished save, and until 5 + 7 × kill milliseconds have
            // passed since the start, from 5 in the first round to 68 in the last.
            while (written == 0 || watch.ElapsedMilliseconds < 5 + kill * 7)
            {
                written = int.Parse(process.StandardOutput.ReadLine()!);
            }

            process.Kill();
            // Numbers may still lie in the pipe after the kill. The last line may be torn, 12
            // instead of 123, so it is dropped; Append covers the case that nothing else is left.
            written = process.StandardOutput.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries).SkipLast(1).Select(int.Parse).Append(written).Max();
            process.WaitForExit();

            using var next = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder });
            int first = next.Saves.Load<int>(SavingProcess.SaveFile, "first");
            // Both numbers belong to one save with a long text between them, so different ones
            // would mean a mixture of two saves.
            Assert.Equal(first, next.Saves.Load<int>(SavingProcess.SaveFile, "second"));
            // Up to two more than known: one number may have been dropped above as the last line,
            // and one save may have reached the disk without being printed. With 7 dropped and 8
            // not yet told, written is 6 and first is 8.
            Assert.InRange(first, written, written + 2);
            Assert.Empty(Directory.GetFiles(game.Folder, "*.writing"));
        }
    }
}
